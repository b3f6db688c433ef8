#pragma once

#include "tests/TestFolder.h"

#include <QTest>
#include <QUrl>

/// Takes the place of `xdg-open` for as long as it lives, and writes down what it is given.
class TestBrowser
{
public:
    TestBrowser()
    {
        qputenv("PATH", m_folder.path().toUtf8() + ':' + m_searchPath);
        thenRuns({});
    }
    ~TestBrowser() { qputenv("PATH", m_searchPath); }

    /// Lines for the shell, in which $1 is the address.
    void thenRuns(const QByteArray &script)
    {
        const QString file =
            m_folder.write("xdg-open", "#!/bin/sh\ncd \"${0%/*}\"\nprintf %s \"$*\" >new && mv new given\n" + script);
        QFile::setPermissions(file, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    /// Waits for the next address. Empty when none comes.
    QUrl opened()
    {
        std::ignore = QTest::qWaitFor([this] { return QFile::exists(m_folder.path("given")); }, 30'000);
        const QUrl address = QUrl::fromEncoded(m_folder.read("given"));
        QFile::remove(m_folder.path("given"));
        return address;
    }

private:
    const QByteArray m_searchPath = qgetenv("PATH");
    TestFolder m_folder;
};
