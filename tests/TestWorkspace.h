#pragma once

#include "engine/agent/Agent.h"
#include "engine/library/Vault.h"
#include "platform/NetworkHttp.h"
#include "tests/engine/agent/ScriptedInstallation.h"
#include "tests/TestServices.h"
#include "workspace/sending/Sending.h"
#include "workspace/Workspace.h"

#include <QTest>

/// A workspace with a project, whose agent does what each message says.
class TestWorkspace
{
    ScriptedInstallation m_agent;
    TestFolder m_data;
    NetworkHttp m_network;

public:
    TestServices services;
    TestFolder project;
    Workspace workspace{services.forWorkspace(m_network)};
    LibraryState &library = *workspace.library();
    Turn &turn = *workspace.turn();
    ApprovalState &approvals = workspace.core().approvals;
    Composer &composer = *workspace.composer();

    TestWorkspace()
    {
        qputenv("XDG_DATA_HOME", m_data.path().toUtf8());
        const HttpReply account{.status = 200, .headers = {}, .body = "{\"token\": \"t\", \"plan\": \"free\"}"};
        services.http.answers = {{"/signup", account}, {"/account", account}};
        workspace.project()->setFolder(QUrl::fromLocalFile(project.path()));
    }

    /// Steps for the scripted agent have ' in place of ", and $P in place of the project's folder.
    void send(QByteArray message)
    {
        if (message.startsWith('['))
            message.replace('\'', '"').replace("$P", project.path().toUtf8());
        composer.setDraft(QString::fromUtf8(message));
        workspace.sending()->send();
    }
    /// The last line of the chat, after the turn. Null when it goes on for too long.
    const Line *answer()
    {
        const bool hasBegun = QTest::qWaitFor([this] { return turn.isRunning(); });
        const bool hasEnded = QTest::qWaitFor([this] { return !turn.isRunning(); }, 20'000);
        return hasBegun && hasEnded ? &library.currentChat()->lines.last() : nullptr;
    }
    /// Null when the agent asks for nothing.
    QUuid request()
    {
        const bool asks = QTest::qWaitFor([this] { return !approvals.pending().isEmpty(); }, 20'000);
        return asks ? approvals.pending().first().token : QUuid();
    }
    void install(const QString &resource, const QByteArray &content) { m_agent.write(resource, content); }
    /// No save succeeds from now on. Works for root too, whom permissions don't stop.
    void spoilLibrary()
    {
        const QString folder = Vault::folder();
        QDir(folder).removeRecursively();
        QFile(folder).open(QFile::WriteOnly);
    }
};
