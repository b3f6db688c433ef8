#include "engine/agent/Agent.h"
#include "platform/NetworkHttp.h"
#include "tests/engine/agent/ScriptedInstallation.h"
#include "tests/TestServices.h"
#include "workspace/Workspace.h"

#include <QTest>

/// A workspace with a project, whose agent does what each message says.
class Desk
{
    ScriptedInstallation m_agent;
    TestFolder m_data;
    NetworkHttp m_network;
    TestServices m_services;

public:
    TestFolder project;
    Workspace workspace{{m_services.keys, m_network, m_services.backend, m_services.models, m_services.prompts}};
    LibraryState &library = *workspace.library();
    Turn &turn = *workspace.turn();
    Approvals &approvals = *workspace.approvals();
    Composer &composer = *workspace.composer();

    Desk()
    {
        qputenv("XDG_DATA_HOME", m_data.path().toUtf8());
        const HttpReply account{.status = 200, .headers = {}, .body = "{\"token\": \"t\", \"plan\": \"free\"}"};
        m_services.http.answers = {{"/signup", account}, {"/account", account}};
        workspace.project()->setFolder(QUrl::fromLocalFile(project.path()));
    }

    /// The steps have ' in place of ", and $P in place of the project's folder.
    void send(QByteArray steps)
    {
        composer.setDraft(QString::fromUtf8(steps.replace('\'', '"').replace("$P", project.path().toUtf8())));
        workspace.sending()->send();
    }
    bool waitForEnd()
    {
        return QTest::qWaitFor([this] { return !turn.isRunning(); }, 20'000);
    }
    const QList<Line> &lines() const { return workspace_().library()->currentChat()->lines; }

private:
    Workspace &workspace_() const { return const_cast<Workspace &>(workspace); }
};

class TurnTest : public QObject
{
    Q_OBJECT

private slots:
    void answersAndKeepsTheAgent()
    {
        Desk desk;
        desk.send("Hello");
        QTRY_VERIFY(desk.turn.isRunning());
        QCOMPARE(desk.composer.draft(), "");
        QVERIFY(desk.waitForEnd());
        QCOMPARE(desk.lines().size(), 2);
        QCOMPARE(desk.lines()[0].text, "Hello");
        QCOMPARE(desk.lines()[1].text, "Hello\n");
        QCOMPARE(desk.lines()[1].failure, "");
    }
};

QTEST_MAIN(TurnTest)
#include "TurnTest.moc"
