/*
 * Checks the two ways to a ShipRequest: parse() for JSON, which throws a Problem with a fixed
 * sentence, and direct() for typed phrases, which gives no value unless the whole message fits.
 * The local parse() helper serves both tests: one feeds it faulty JSON, the other builds the
 * expected request with it, so a phrase has to equal its JSON form.
 */
#include "engine/shipping/ShipRequest.h"

#include "base/Problem.h"

#include <QTest>

/// With ' in place of ".
static ShipRequest parse(QString json)
{
    return ShipRequest::parse(json.replace('\'', '"').toUtf8());
}

class ShipRequestTest : public QObject
{
    Q_OBJECT

private slots:
    void refusesWithItsSentence_data()
    {
        QTest::addColumn<QString>("json");
        QTest::addColumn<QString>("refusal");
        // An empty member gives a request with the action alone. An empty refusal means that the
        // request is accepted.
        const auto rows = [](const QString &refusal, const QString &action, const QStringList &members) {
            for (const QString &member : members) {
                const QString json = "{'action':'" + action + "'" + (member.isEmpty() ? "" : ',' + member) + '}';
                // Only the name is cut to 80 characters; the column holds the whole JSON.
                QTest::newRow(qPrintable(json.left(80))) << json << refusal;
            }
        };
        const QString invalid = "Invalid shipping request.", odd = "Unexpected parameters or control characters.";
        QTest::newRow("no object") << "[]" << invalid;
        rows(invalid, "merge", {""});
        rows(invalid, "push", {"'create':'yes'", "'branch':1"});
        // The limit covers the whole JSON, not the message: 32 bytes surround the text, so 65,504
        // letters make 65,536 bytes and pass, while one more is refused. The letters a and b keep
        // the two shortened row names apart.
        rows(invalid, "commit", {"'message':'m','paths':[null]", "'message':'" + QString(65'505, 'a') + "'"});
        // A path such as src/.env is well formed, so it passes here; it is
        // ShipOperation::prepare() that refuses possible credential files.
        rows("", "commit", {"'message':'" + QString(65'504, 'b') + "'", "'message':'m','paths':['src/.env']"});
        rows(odd, "initialize", {"'message':'m'"});
        rows(odd, "push", {"'branch':null", "'force':true"});
        // The doubled backslash leaves the escape to the JSON parser, so a real line break arrives
        // in the message. U+202E reverses the direction of the text after it.
        rows(odd, "commit", {"'message':'a\\nb'", "'message':'a\u202Eb'"});
        // A blank message counts as none. An empty list of paths is refused, and does not mean all
        // changes as a missing list does.
        rows("Specify a commit message and nonempty selection.", "commit",
            {"", "'message':'  '", "'message':'m','paths':[]"});
        for (const QString paths : {"'a','a'", "'/a'", "'a/../b'", "'.Git/x'", "''", "'a\\ufffd'", "'a\\tb'"})
            rows(ShipRequest::pathRefusal, "commit", {"'message':'m','paths':[" + paths + ']'});
        const QString destination = "Specify a valid destination branch and remote name.";
        rows(destination, "push", {"'create':true", "'remote':'-x'", "'remote':''"});
        // Most of these break git's own rules for branch names. In a push, a:b would be read as
        // source and destination.
        for (const QString branch : {"", "-x", "refs/a", "a..b", "a@{", "a.", "a b", "a//b", "a/.b", "a.lock", "a:b"})
            rows(destination, "push", {"'branch':'" + branch + "'"});
        // A push without a destination is valid, because prepare() finds it in git's settings or
        // asks.
        rows("", "push", {"", "'branch':'feature/login','create':true"});
        rows("Use a Git HTTPS or SSH URL without embedded credentials.", "connect",
            {"", "'url':'/srv/r'", "'url':'https://host/r','remote':'a b'"});
        rows("Use an HTTPS or SSH Git URL without embedded credentials, or an absolute local repository path.",
            "connect", {"'url':'https://ada" + QString(":pw@host/r'")});
        rows("Specify preview or production and provide both team and project if unlinked.", "deploy",
            {"", "'target':'preview','team':'acme'"});
        // An empty team is a badly formed value, not a missing one, so its sentence differs from
        // that of the row without a project.
        rows("Enter the Vercel team slug and project name in lowercase.", "deploy",
            {"'target':'preview','team':'acme','project':'--prod'", "'target':'preview','team':'','project':'a'"});
    }
    void refusesWithItsSentence()
    {
        QFETCH(QString, json);
        // Stays empty when parse() accepts the JSON, which is what the rows without a refusal
        // expect.
        QString refusal;
        try {
            parse(json);
        } catch (const Problem &problem) {
            refusal = problem.sentence();
        }
        QTEST(refusal, "refusal");
    }

    // The row name is the message given to direct(), so the names are input and not mere labels.
    void understandsOnlyWholePhrases_data()
    {
        QTest::addColumn<QString>("json");
        const auto rows = [](const QString &json, const QByteArrayList &messages) {
            for (const QByteArray &message : messages)
                QTest::newRow(message) << json;
        };
        rows("{'action':'initialize'}", {"Initialize Git", "  GIT INIT\n"});
        rows("{'action':'connect','url':'git@github.com:o/r.git'}", {"Connect origin to git@github.com:o/r.git"});
        rows("{'action':'connect','url':'https://github.com/o/r'}", {"connect https://github.com/o/r"});
        rows("{'action':'push'}", {"push", "GIT PUSH", "Push my changes"});
        rows("{'action':'push','branch':'main'}", {"Push to main."});
        // The word "branch" makes github a branch name. Without it, "push to GitHub." is not
        // understood, as a row below shows.
        rows("{'action':'push','branch':'github'}", {"push to branch github"});
        rows("{'action':'push','branch':'a/b','create':true}", {"Please git push HEAD to the NEW branch a/b!"});
        // The quoted message keeps its case and its leading space.
        rows("{'action':'commit','message':' Fix it'}", {"Commit all changes with message \" Fix it\""});
        rows("{'action':'commit','message':'Update project files'}", {"Commit the changes"});
        rows("{'action':'deploy','target':'production'}", {"Deploy to Vercel prod!"});
        rows("{'action':'deploy','target':'preview'}", {"deploy vercel PREVIEW"});
        // Phrases that must give no value: a closing mark too many, further words, a negation,
        // curly quotes, a line break in the message, or a deployment without its target. The X in
        // githubXcom checks that the dot is matched literally.
        rows("", {"Initialize Git.", "connect https://github.com/o/r/", "connect https://GitHub.com/o/r",
                     "connect https://githubXcom/o/r", "push to GitHub.", "push to main..", "push to main\nand wait",
                     "don't push", "commit with message “a”", "commit with message \"a\nb\"", "deploy to Vercel"});
    }
    void understandsOnlyWholePhrases()
    {
        QFETCH(QString, json);
        QCOMPARE(
            ShipRequest::direct(QTest::currentDataTag()), json.isEmpty() ? std::nullopt : std::optional(parse(json)));
    }
};

QTEST_GUILESS_MAIN(ShipRequestTest)
#include "ShipRequestTest.moc"
