/*
 * Checks that a built site is collected, handed to the Vercel command line tool and reported back
 * correctly. ShipOperation::prepare gathers the files and may refuse them; perform then runs the
 * tool and turns its output into an address or a sentence for the user. Most tests put a small
 * shell script in place of the tool. The last one runs the real tool against a local server and
 * looks at what arrived there.
 */
#include "engine/shipping/ShipOperation.h"
#include "engine/shipping/Vercel.h"
#include "tests/Exchange.h"
#include "tests/resultOf.h"
#include "tests/TestRepository.h"

#include <QScopeGuard>

static const QString realTool =
    QT_TESTCASE_SOURCEDIR "/engine/shipping/node_modules/@vercel/vc-native-linux-x64/bin/vercel";

/// A project with a built site, and a home of its own in which `vercel` is a script.
struct SiteProject : TestRepository
{
    const GitHome home;

    // Temporary files go to a folder inside the project's own home, so that the tests can list
    // what was left behind.
    SiteProject()
    {
        sh("mkdir dist ~/tmp; echo '<h1>Shown' > dist/index.html");
        qputenv("TMPDIR", home.path("tmp").toUtf8());
    }
    // The variable belongs to the whole process and must not outlive the folder it names.
    ~SiteProject() { qunsetenv("TMPDIR"); }

    void installTool(const QString &script) const
    {
        // The file has to be executable to be started by its name.
        sh("chmod +x " + home.write(".local/bin/vercel", "#!/bin/sh\n" + script.toUtf8()));
    }
    // With team and project left empty, the target has to come from the link file
    // .vercel/project.json. std::get throws if the result holds another alternative than an
    // operation.
    ShipOperation prepare(ShipRequest::Target target, const QString &team = {}, const QString &project = {}) const
    {
        const ShipRequest request{
            .action = ShipRequest::Action::deploy, .target = target, .team = team, .project = project};
        return std::get<ShipOperation>(resultOf(ShipOperation::prepare(request, path())));
    }
};

// Turns a refusal into its sentence, so that one column can hold either outcome. Other exceptions
// pass through and fail the test.
static QString resultOrRefusal(const std::function<QString()> &work)
try {
    return work();
} catch (const Problem &problem) {
    return problem.sentence();
}

class DeployTest : public QObject
{
    Q_OBJECT

    using enum ShipRequest::Target;

private slots:
    void collectsOnlyTheBuiltSite_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("answer");
        const QString unbuilt = "Build the site first. For a server app, import the GitHub repository on Vercel.";
        const QString tooMuch = "Use a smaller build or import the Git repository.";
        const QString noLink = "Provide the Vercel team slug and project name or link the project with vercel link.";
        // Left are a/b.PNG and index.html. JSON, hidden files and folders, the SRC folder and a
        // file without an ending are passed over, and so is the link inside SRC.
        QTest::newRow("without the rest")
            << "cd dist; mkdir a SRC .cache; touch a/b.PNG a/c.json .d.js SRC/e.js .cache/f.js js; ln -s / SRC/link"
            << "2: a/b.PNG";
        QTest::newRow("no site") << "rm -r dist" << unbuilt;
        QTest::newRow("sources") << "echo '<script type=module src=\"/src/main.tsx\"></script>' > dist/index.html"
                                 << unbuilt;
        QTest::newRow("a linked folder") << "mv dist other; ln -s other dist" << unbuilt;
        QTest::newRow("a link") << "ln -s ~ dist/a.txt"
                                << "Remove linked files from the build folder first.";
        // A pipe has a fitting name but no content of its own, and reading it could wait forever.
        QTest::newRow("a pipe") << "mkfifo dist/a.js"
                                << "Cannot package a.js.";
        QTest::newRow("a line break") << "touch $'dist/a\\n.js'"
                                      << "Cannot package a\n.js.";
        // These names are refused at the top of the site, but the row after the loop accepts one
        // of them in a folder.
        for (const QString name : {"vercel.js", "vercel.mjs"})
            QTest::newRow(qPrintable("the tool would run " + name))
                << "touch dist/" + name << "Cannot package " + name + '.';
        QTest::newRow("but not in a folder") << "mkdir dist/a; touch dist/a/vercel.js"
                                             << "2: a/vercel.js";
        // truncate makes files of the wanted length without writing their content, so the size
        // limits cost little to test.
        QTest::newRow("one large file") << "truncate -s 32000000 dist/a.js"
                                        << "Cannot package a.js.";
        // 4,999 files and index.html make 5,000, which is still accepted. The next row has one
        // more.
        QTest::newRow("the most files") << "touch dist/{0001..4999}.js"
                                        << "5000: 0001.js";
        QTest::newRow("one file more") << "touch dist/{0001..5000}.js" << tooMuch;
        // index.html is stretched as well, so the three files come to exactly 90,000,000 bytes. In
        // the next row it keeps its 10 bytes on top of that sum, and the build is refused.
        QTest::newRow("the most bytes") << "truncate -s 30000000 dist/{a.js,b.js,index.html}"
                                        << "3: a.js";
        QTest::newRow("more bytes") << "truncate -s 30000000 dist/{a,b,c}.js" << tooMuch;
        QTest::newRow("a linked link file") << "mv .vercel v; ln -s v .vercel" << noLink;
        // The project id becomes --prod, which the tool could read as an option and not as a name.
        QTest::newRow("an option for a project") << "sed -i s/prj_1/--prod/ .vercel/project.json" << noLink;
    }
    void collectsOnlyTheBuiltSite()
    {
        QFETCH(QString, script);
        const SiteProject project;
        // The link file comes before the script, because some scripts move or edit it.
        project.write(".vercel/project.json", R"({"projectId": "prj_1", "orgId": "team_1"})");
        project.sh(script);
        const auto summary = [&] {
            const QStringList files = project.prepare(preview).files;
            return QString::number(files.size()) + ": " + files.first();
        };
        QTEST(resultOrRefusal(summary), "answer");
    }

    void collectsNothingFromElsewhereWhileALinkTakesItsPlace()
    {
        const SiteProject project;
        const TestFolder elsewhere;
        // The other folder has an index.html too, so that it would pass for a built site if it
        // were read.
        elsewhere.write("index.html");
        elsewhere.write("private.js");
        project.sh("ln -s '" + elsewhere.path() + "' link");
        project.write(".vercel/project.json", R"({"projectId": "prj_1", "orgId": "team_1"})");
        const Exchange exchange(project.path("dist"), project.path("link"));
        // The outcome depends on timing, so many tries are made. A refusal is fine; a list that
        // ends with the foreign file is not.
        for (int i = 0; i < 300; ++i) {
            const QString files = resultOrRefusal([&] { return project.prepare(preview).files.join(' '); });
            QVERIFY2(!files.endsWith(" private.js"), qPrintable(files));
        }
    }

    void readsWhatTheToolPrints_data()
    {
        QTest::addColumn<QString>("deploy");
        QTest::addColumn<QString>("answer");
        const QString none = "Vercel finished without a preview URL. Check the dashboard before retrying.";
        // 20 MB is far more than a pipe holds. The tool would hang if either of its streams were
        // left unread, and the address comes after all of it.
        const QString address = "https://a.vercel.app", flood = "yes | head -c 20000000";
        QTest::newRow("text") << "echo See https://vercel.com/a " + address << address;
        QTest::newRow("after a flood") << flood + "; " + flood + " >&2; echo " + address << address;
        QTest::newRow("a bare host") << R"(echo '{"url": "a.vercel.app"}')" << address;
        // In JSON the address counts in its own member, not in any text that happens to contain
        // one.
        QTest::newRow("in another member") << "echo '{\"note\": \" https://a.vercel.app \"}'" << none;
        // Each address breaks one rule: plain http, a path, a query, another domain, a user name
        // or a port.
        QTest::newRow("odd addresses") << "echo http://a.vercel.app https://a.vercel.app/b https://a.vercel.app?b "
                                          "https://a.vercel.app.example https://x@a.vercel.app https://a.vercel.app:8"
                                       << none;
        // Preview was asked for, so the user is told when the answer says production.
        QTest::newRow("became Production")
            << "echo '{\"deployment\": {\"url\": \"https://a.vercel.app\", \"target\": \"production\"}}'"
            << address + "\nVercel published this deployment as Production.";
        // Both words name a reason, and they arrive on different streams. The need to sign in is
        // reported.
        QTest::newRow("the earlier reason wins") << flood + " >&2; echo Forbidden >&2; echo UNAUTHORIZED; exit 1"
                                                 << "Sign in with vercel login in a terminal, then try again.";
        QTest::newRow("no Node") << "exec env -i PATH=/nowhere node"
                                 << "Install Node.js so the Vercel CLI can start.";
        // The script kills its own shell, so there is no output to explain the failure and the
        // general sentence is used.
        QTest::newRow("killed") << "kill -9 $$"
                                << "Vercel failed. Check your connection and the project’s build logs before retrying.";
    }
    void readsWhatTheToolPrints()
    {
        QFETCH(QString, deploy);
        const SiteProject project;
        // A call with list as its first argument gets a fixed answer, and exec ends the script
        // there. Other calls go on to the line from the table.
        project.installTool(R"([ $1 = list ] && exec echo '{"deployments": [{}]}')" + ('\n' + deploy));
        QTEST(resultOrRefusal([&] { return resultOf(project.prepare(preview, "acme", "shop").perform()); }), "answer");
        // Nothing may stay among the temporary files, whether the deployment worked or failed.
        QCOMPARE(project.sh("ls -A ~/tmp"), "");
    }

    void deploysWithTheRealTool()
    {
        if (!QFile::exists(realTool))
            QSKIP("Vercel's tool could not be fetched.");
        const SiteProject project;
        QProcess api;
        api.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        api.start("node", {QT_TESTCASE_SOURCEDIR "/engine/shipping/vercelApi.mjs", project.home.path("received")});
        // A failing check returns from the test early, so the guard ends the server on every way
        // out. It is declared after the process and therefore runs before the process object is
        // destroyed.
        const auto endApi = qScopeGuard([&api] { api.close(); });
        // The server prints its port first, and the configuration below needs it.
        QVERIFY(api.waitForReadyRead());
        project.home.write(".local/share/com.vercel.cli/config.json",
            QByteArray(R"({"telemetry": {"enabled": false}, "api": "ADDRESS"})")
                .replace("ADDRESS", "http://127.0.0.1:" + api.readLine().trimmed()));
        // exec and "$@" pass the arguments on unchanged and let the tool's own exit status
        // through.
        project.installTool("NO_UPDATE_NOTIFIER=1 exec " + realTool + " \"$@\"");
        const auto deploy = [&](ShipRequest::Target target, const QString &team, const QString &name) {
            return resultOrRefusal([&] { return resultOf(project.prepare(target, team, name).perform()); });
        };
        // This has to come before the token is written, since it checks the answer for a user who
        // has not signed in.
        QCOMPARE(deploy(production, "acme", "shop"), "Sign in with vercel login in a terminal, then try again.");
        project.home.write(".local/share/com.vercel.cli/auth.json", R"({"token": "practice"})");
        // What others may have put among the temporary files.
        project.home.write("tmp/vercel.js", "throw 1");
        project.home.write("tmp/.vercel/repo.json", R"({"remoteName": "origin", "projects": [
            {"id": "prj_shop", "name": "shop", "directory": ".", "orgId": "team_1"}]})");

        QCOMPARE(deploy(preview, "nobody", "shop"), "Check your Vercel team slug and access to this project.");
        // The project new does not exist yet, so a preview of it fails, while the deployment to
        // Production below succeeds.
        QVERIFY(deploy(preview, "acme", "new").startsWith("Check the Vercel project and team."));
        QVERIFY(deploy(preview, "acme", "fresh").startsWith("Vercel requires Production for the first deployment."));
        QCOMPARE(deploy(production, "acme", "new"), "https://new-1.vercel.app");

        // From here on the target comes from the link file, not from a given team and project.
        project.write(".vercel/project.json", R"({"projectId": "prj_shop", "orgId": "team_1"})");
        project.write("dist/assets/app.js", "shown\n");
        const ShipOperation operation = project.prepare(preview);
        QCOMPARE(operation.detail, "team_1/prj_shop · Preview");
        // The site changes between prepare and perform. What is sent has to be what was prepared:
        // no later.js, and app.js with its old text.
        project.sh("echo later | tee dist/later.js dist/assets/app.js");
        QCOMPARE(resultOf(operation.perform()), "https://shop-1.vercel.app");
        // Two deployments arrived in all, so the refused ones sent no files.
        QCOMPARE(project.sh("cd ~/received; grep -r '' | sort"),
            "new-production/index.html:<h1>Shown\nshop-preview/assets/app.js:shown\nshop-preview/index.html:<h1>Shown");
        // The files put there beforehand are still in place, and the deployments have added none.
        QCOMPARE(project.sh("ls -A ~/tmp"), ".vercel\nvercel.js");
    }
};

QTEST_GUILESS_MAIN(DeployTest)
#include "DeployTest.moc"
