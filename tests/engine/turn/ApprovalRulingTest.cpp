/*
 * Checks ruleOn as a table: an approval that the agent asks for and the grants that already stand
 * lead to ask, allow or refuse. The approvals are built once and differ in as few fields as
 * possible, so that two neighbouring rows show which field decides. With all granted nothing may
 * end in ask: what isn't allowed then is refused.
 */
#include "engine/turn/ApprovalRuling.h"

#include <QTest>

class ApprovalRulingTest : public QObject
{
    Q_OBJECT

private slots:
    void asksOnlyWhatIsOpen_data()
    {
        QTest::addColumn<Approval>("approval");
        QTest::addColumn<StandingGrants>("grants");
        QTest::addColumn<ApprovalRuling>("ruling");
        Approval command, unknown, edit, secret;
        unknown.kind = command.kind = "execute";
        // This key is all that sets the command apart from the unknown one. Without it, automatic
        // mode refuses.
        command.inputKey = "{}";
        secret.kind = edit.kind = "edit";
        secret.projectEdit = edit.projectEdit = true;
        edit.title = "src/a.ts";
        secret.title = ".env.local";
        Approval temporary, temporarySecret;
        temporary.kind = temporarySecret.kind = "edit";
        // An edit outside the project is marked by fileEdit instead of projectEdit. A grant for
        // edits doesn't cover it, a grant for everything does.
        temporary.fileEdit = temporarySecret.fileEdit = true;
        temporary.title = "/tmp/a.ts";
        temporarySecret.title = "/tmp/.env";
        const StandingGrants none, edits{.edits = true}, all{.edits = true, .everything = true};
        QTest::newRow("command") << command << none << ApprovalRuling::ask;
        QTest::newRow("remembered command") << command << StandingGrants{.command = true} << ApprovalRuling::allow;
        QTest::newRow("command while edits are approved") << command << edits << ApprovalRuling::ask;
        QTest::newRow("edit while edits are approved") << edit << edits << ApprovalRuling::allow;
        QTest::newRow("secret while edits are approved") << secret << edits << ApprovalRuling::ask;
        QTest::newRow("command in automatic mode") << command << all << ApprovalRuling::allow;
        QTest::newRow("temporary file in automatic mode") << temporary << all << ApprovalRuling::allow;
        QTest::newRow("temporary file while edits are approved") << temporary << edits << ApprovalRuling::ask;
        // The name .env makes it a secret wherever the file lies, so the grant for everything
        // doesn't reach it either.
        QTest::newRow("temporary secret in automatic mode") << temporarySecret << all << ApprovalRuling::refuse;
        QTest::newRow("unknown command in automatic mode") << unknown << all << ApprovalRuling::refuse;
        QTest::newRow("secret in automatic mode") << secret << all << ApprovalRuling::refuse;
    }
    void asksOnlyWhatIsOpen()
    {
        QFETCH(Approval, approval);
        QFETCH(StandingGrants, grants);
        QTEST(ruleOn(approval, grants), "ruling");
    }
};

QTEST_GUILESS_MAIN(ApprovalRulingTest)
#include "ApprovalRulingTest.moc"
