#pragma once

#include "tests/TestFolder.h"

#include <QTest>

#include <csignal>

/// In place of the picture reader, one that runs its picture as a shell script.
class ScriptedReader
{
public:
    /// One red pixel.
    static inline const QByteArray thumbnail = QByteArray::fromBase64(
        "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR4nGP4z8AAAAMBAQDJ/pLvAAAAAElFTkSuQmCC");

    /// Joins the resources that the test has put in place already.
    ScriptedReader()
    {
        if (qEnvironmentVariableIsEmpty("BRINDLARK_RESOURCES"))
            qputenv("BRINDLARK_RESOURCES", m_folder.path().toUtf8());
        const QString folder = qEnvironmentVariable("BRINDLARK_RESOURCES") + "/pictures";
        const QString program = m_folder.write("reader",
            "#!/bin/sh\ncd " + m_folder.path().toUtf8() + "\necho $$ >pid\nthumbnail() { echo " + thumbnail.toBase64() +
                "; }\nawait() { until [ -e $1 ]; do sleep 0.01; done; }\neval \"$(tail -n +2)\"\n");
        QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
        QDir().mkpath(folder);
        QFile::link(program, folder + "/brindlark-read-picture");
    }
    ~ScriptedReader()
    {
        if (qEnvironmentVariable("BRINDLARK_RESOURCES") == m_folder.path())
            qunsetenv("BRINDLARK_RESOURCES");
    }

    /// The script may call `thumbnail`, and `await NAME`, which waits for release().
    static QByteArray picture(const QByteArray &script) { return "GIF89a\n" + script; }
    void release(const QString &name) { m_folder.write(name); }

    /// The last one that was started is still there.
    bool isRunning() const
    {
        const int process = m_folder.read("pid").trimmed().toInt();
        return process > 0 && kill(process, 0) == 0;
    }

private:
    TestFolder m_folder;
};
