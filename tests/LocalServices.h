#pragma once

#include "tests/TestFolder.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>

/// The backend and the model service of this machine for the time of a test. `BackendSettings` and `Resources` name
/// them while this lives.
class LocalServices
{
public:
    /// `sponsors` is a value of SPONSORS.
    explicit LocalServices(const QString &sponsors = {})
    {
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        // Not __FILE__, which a compiler cache makes relative.
        m_process.start("node", {QT_TESTCASE_SOURCEDIR "/../local/testServices.mjs", m_folder.path(), sponsors});
        m_environment = QJsonDocument::fromJson(answer()).object();
        m_token = m_environment.take("token").toString();
        for (const QString &name : m_environment.keys())
            qputenv(name.toUtf8(), m_environment[name].toString().toUtf8());
    }
    ~LocalServices()
    {
        for (const QString &name : m_environment.keys())
            qunsetenv(name.toUtf8());
        m_process.closeWriteChannel();
        m_process.waitForFinished();
    }

    /// Of an account that is there from the start.
    QString token() const { return m_token; }
    /// Where the services keep their files, and look for a prompt set.
    const TestFolder &folder() const { return m_folder; }

    /// Makes one thing wrong from now on, such as "signature" or "status 503 120", or nothing. local/README.md has the
    /// list.
    void spoil(const QByteArray &fault)
    {
        m_process.write(fault + '\n');
        if (answer() != fault + '\n')
            qFatal("The local services have ended.");
    }
    /// For the next request to the "path" of the answer: its "status", "headers" and "body".
    void answerNext(const QJsonObject &reply) { spoil("next " + QJsonDocument(reply).toJson(QJsonDocument::Compact)); }
    /// All that the backend and the site were asked, each with its "path", "headers" and "body".
    QJsonArray asked()
    {
        m_process.write("asked\n");
        return QJsonDocument::fromJson(answer()).array();
    }

private:
    QByteArray answer()
    {
        while (!m_process.canReadLine() && m_process.waitForReadyRead(-1)) {
        }
        return m_process.readLine();
    }

    TestFolder m_folder;
    QProcess m_process;
    QJsonObject m_environment;
    QString m_token;
};
