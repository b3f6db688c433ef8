#include "engine/agent/Approval.h"
#include "engine/agent/textOnCard.h"

#include "tests/TestFolder.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QTest>

#include <unistd.h>

using namespace Qt::StringLiterals;

// The JSON has ' in place of ".
static Approval approvalOf(QByteArray toolCall, const QString &folder)
{
    const QJsonObject object = QJsonDocument::fromJson(toolCall.replace('\'', '"')).object();
    return Approval::make(7, object, folder, "once", "reject");
}

class ApprovalTest : public QObject
{
    Q_OBJECT

private slots:
    void saysWhatTheUserReviews_data()
    {
        QTest::addColumn<QByteArray>("input");
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("details");
        QTest::addColumn<bool>("projectEdit");
        const QByteArray change = "'diff': 'Index: a\\n--- a\\n@@ -1 +1 @@\\n-a\\n+b\\n@@ -9 +9 @@\\n+c'";
        const QString hunks = "@@ -1 +1 @@\n-a\n+b\n@@ -9 +9 @@\n+c";
        QTest::newRow("change of a file") << "'filepath': 'a.txt', " + change << "a.txt" << hunks << true;
        QTest::newRow("behind a link") << "'filepath': 'link/a.txt', " + change << "/outside/a.txt" << hunks << false;
        QTest::newRow("new file behind a link")
            << "'filepath': 'notes.md', " + change << "hooks/pre-commit" << hunks << true;
        QTest::newRow("new file outside behind a link")
            << "'filepath': 'new.txt', " + change << "/outside/new" << hunks << false;
        const QByteArray endless = "link/" + QByteArray("a/").repeated(32'000) + 'a';
        QTest::newRow("too long to be resolved")
            << "'filepath': '" + endless + "', " + change << "/project/" + QString(endless) << hunks << false;
        QTest::newRow("outside") << "'filepath': '/etc/a.txt', " + change << "/etc/a.txt" << hunks << false;
        QTest::newRow("change with a command") << "'command': 'rm a', 'filepath': 'a.txt', " + change << "a.txt"
                                               << "rm a\n\n" + hunks << false;
        QTest::newRow("command") << QByteArray("'command': 'ls'") << "Review request"
                                 << "ls" << false;
        QTest::newRow("something else") << QByteArray("'url': 'https://a/b'") << "Review request"
                                        << "{\n    \"url\": \"https://a/b\"\n}" << false;
    }
    void saysWhatTheUserReviews()
    {
        const TestFolder folder, outside;
        QVERIFY(QFile::link(outside.path(), folder.path("link")));
        QVERIFY(QFile::link(outside.path("new"), folder.path("new.txt")));
        QVERIFY(QDir(folder.path()).mkpath("hooks/deep") && QFile::link("hooks/deep", folder.path("deep")));
        QCOMPARE(symlink("deep/../pre-commit", QFile::encodeName(folder.path("notes.md"))), 0);
        QFETCH(QByteArray, input);
        const QByteArray file =
            input.contains("filepath") ? input.split('\'')[input.startsWith("'command'") ? 7 : 3] : "";
        const Approval approval = approvalOf(
            "{'kind': 'edit', 'locations': [{'path': '" + file + "'}], 'rawInput': {" + input + "}}", folder.path());
        QString title = approval.title;
        QTEST(title.replace(folder.path(), "/project").replace(outside.path(), "/outside"), "title");
        QTEST(approval.details, "details");
        QTEST(approval.projectEdit, "projectEdit");
    }

    void theCardHidesNoChangeInALongLine()
    {
        const auto shown = [](const QString &details) {
            Approval edit;
            edit.kind = "edit";
            edit.details = details;
            return textOnCard(edit);
        };
        const QString a(54'000, u'a'), b(40, u'b'), blanks(200, u' ');
        const QString diff =
            "@@ -1,3 +1,3 @@\n-" + a + b + "old" + b + a + "\n-x\n+" + a + b + "new" + b + a + "\n+y\n ";
        const QString cut = u"⋯ 54,000 equal characters ⋯"_s;
        QCOMPARE(shown(diff + blanks + "c"), "@@ -1,3 +1,3 @@\n-" + cut + b + "old" + b + cut + "\n-x\n+" + cut + b +
                                                 "new" + b + cut + u"\n+y\n ⋯ 201 blanks ⋯ c"_s);
        // An added line is new as a whole.
        QCOMPARE(shown("@@ -0,0 +1 @@\n+" + a + "\n"), "@@ -0,0 +1 @@\n+" + a);
        QCOMPARE(shown("@@ -1 +1 @@\n-" + a + "\n+" + a + "a"), "@@ -1 +1 @@\n-" + u"⋯ 53,960 equal characters ⋯"_s +
                                                                    a.first(40) + "\n+" +
                                                                    u"⋯ 53,960 equal characters ⋯"_s + a.first(41));
    }

    void remembersACommandWithItsFolder()
    {
        const auto command = [](const QByteArray &input, const QString &folder) {
            Approval approval = approvalOf("{'kind': 'execute', 'rawInput': {" + input + "}}", "/p");
            approval.setCommandFolder(folder, "/p");
            return approval;
        };
        const Approval remove = command("'command': 'rm -r b', 'description': 'Clean'", "/p");
        QCOMPARE(remove.details, "rm -r b");
        QVERIFY(!remove.commandKey.isEmpty());
        QCOMPARE(command("'description': 'Tidy up', 'command': 'rm -r b'", "/p").commandKey, remove.commandKey);

        const Approval elsewhere = command("'command': 'rm -r b'", "/p/src");
        QVERIFY(elsewhere.commandKey != remove.commandKey);
        QCOMPARE(elsewhere.details, "Working directory: /p/src\nrm -r b");
        const Approval posing = command("'command': 'Working directory: /p/src\\nrm -r b'", "/p");
        QCOMPARE(posing.details, "Working directory: /p\nWorking directory: /p/src\nrm -r b");
        QCOMPARE(command("'command': 'rm -r b'", "").commandKey, "");
        QCOMPARE(command("'command': ''", "/p").commandKey, "");
    }

    void knowsWhatAsksTheUserByItself_data()
    {
        QTest::addColumn<QString>("command");
        QTest::addColumn<bool>("asks");
        QTest::newRow("commit") << R"(brindlark-ship '{"action":"commit","message":"Don'\''t"}')" << true;
        QTest::newRow("lines in the message") << "brindlark-ship '{\n}'" << true;
        QTest::newRow("and more") << "brindlark-ship '{}'; ls" << false;
        QTest::newRow("more on the next line") << "brindlark-ship '{}'\nls" << false;
        QTest::newRow("line break at the end") << "brindlark-ship '{}'\n" << false;
        QTest::newRow("within double quotes") << "brindlark-ship \"$(ls)\"" << false;
        QTest::newRow("behind the quotes") << "brindlark-ship '{}'$(ls)''" << false;
        QTest::newRow("another program") << "x/brindlark-ship '{}'" << false;
    }
    void knowsWhatAsksTheUserByItself()
    {
        QFETCH(QString, command);
        const QJsonObject call{{"kind", "execute"}, {"rawInput", QJsonObject{{"command", command}}}};
        QTEST(Approval::make(7, call, "/p", "once", "reject").asksItself(), "asks");
    }

    void neverEditsSecretsByItself_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("canAutoEdit");
        QTest::newRow("source") << "src/env.ts" << true;
        QTest::newRow("environment") << "src/.env.local" << false;
        QTest::newRow("folder like it") << "docs/.Envelope/a" << false;
        QTest::newRow("git") << "config/.git/hooks/x" << false;
        QTest::newRow("key") << "keys/server.PEM" << false;
    }
    void neverEditsSecretsByItself()
    {
        QFETCH(QString, path);
        Approval approval;
        approval.title = path;
        QVERIFY(!approval.canAutoEdit());
        approval.projectEdit = true;
        QTEST(approval.canAutoEdit(), "canAutoEdit");
    }
};

QTEST_GUILESS_MAIN(ApprovalTest)
#include "ApprovalTest.moc"
