#include "base/Problem.h"
#include "engine/git/Credentials.h"
#include "engine/git/GitRepository.h"

#include <QTest>

static QString outcomeOf(const std::function<QString()> &work)
{
    try {
        return work();
    } catch (const Problem &problem) {
        return problem.sentence().section(' ', 0, 2) + "…";
    }
}

class GitRulesTest : public QObject
{
    Q_OBJECT

private slots:
    void takesOnlyPathsInsideTheRepository()
    {
        for (const char *path : {"", "a//b", "/abs", "dir/", "./a", "a/../b", "sub/.GIT/config"})
            QVERIFY2(!GitRepository::isValidPath(path), path);
        for (const char *path : {"a b/c.txt", "-x", ".github/a", "a..b"})
            QVERIFY2(GitRepository::isValidPath(path), path);
    }

    void errorsShowNoSecret()
    {
        QCOMPARE(GitCommand::redacted(" fatal: HTTPS://ada:p@ss@host/r.git with ghp_abc1, github_pat_x_y\n"),
            "fatal: HTTPS://host/r.git with [redacted], [redacted]");
        const QString longest = GitCommand::redacted("first" + QByteArray(5000, 'a') + "last");
        QVERIFY(longest.size() == 1500 && longest.startsWith("first") && longest.endsWith("last"));
    }

    void aDamagedStatusIsAProblem() { QVERIFY_THROWS_EXCEPTION(Problem, GitStatus::parse("1 M. N... a.txt")); }

    void readsAnAddress_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<QString>("outcome");
        QTest::newRow("https") << "https://Host.example:8/o/r.git"
                               << "host.example /o/r.git";
        QTest::newRow("ssh") << "ssh://git@host/r"
                             << "host /r";
        QTest::newRow("short ssh") << "git@host:o/r.git"
                                   << "host /o/r.git";
        QTest::newRow("path") << "/srv/my r.git"
                              << " /srv/my r.git";
        for (const char *address : {"ada@host:o/r", "https://ada@host/r", "https://git@host/r", "ssh://git:x@host/r",
                 "ssh://ada@host/r", "http://host/r", "HTTPS://host/r", "git://host/r", "file:///r", "ext::sh -c x",
                 "https://host/", "https://host/r?", "https://host/r#a", "https:///r", "/a\tb", "https://host/\u202Er",
                 "r.git", "ssh://-oProxyCommand=x/r", "https://g\u0456thub.com/o/r", "git@g\u0456thub.com:o/r"})
            QTest::newRow(address) << address << "Use an HTTPS…";
    }
    void readsAnAddress()
    {
        QFETCH(QString, address);
        QTEST(outcomeOf([&] { return RemoteLocation(address).host + ' ' + RemoteLocation(address).path; }), "outcome");
    }

    void findsThePullRequestPage_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<QString>("outcome");
        const char *page = "https://github.com/o/r/compare/fix/%231?expand=1";
        QTest::newRow("ssh") << "git@github.com:o/r.git" << page;
        QTest::newRow("capitals in the host") << "https://GitHub.com/o/r/" << page;
        QTest::newRow("another host") << "https://github.com.example/o/r"
                                      << "Pull requests require…";
        QTest::newRow("too deep") << "https://github.com/o/r/x"
                                  << "Pull requests require…";
        QTest::newRow("dots") << "https://github.com/o/...git"
                              << "Invalid GitHub repository…";
    }
    void findsThePullRequestPage()
    {
        QFETCH(QString, address);
        QTEST(outcomeOf([&] { return RemoteLocation(address).comparisonPage("fix/#1").toString(QUrl::FullyEncoded); }),
            "outcome");
    }

    void knowsCredentialFiles()
    {
        for (const char *path :
            {"Config/.SSH/known_hosts", ".env", ".env.local", "deploy/key.PEM", "secrets.yaml", "/"})
            QVERIFY2(Credentials::sensitive(path), path);
        for (const char *path : {"src/environment.ts", "docs/secrets-guide.md", "keys/README", ".envrc"})
            QVERIFY2(!Credentials::sensitive(path), path);
    }

    void findsCredentialsWhereverThePiecesEnd_data()
    {
        QTest::addColumn<QString>("patch");
        QTest::addColumn<bool>("hasFound");
        const QString filler(16, 'x');
        QTest::newRow("private key") << "+-----BEGIN OPENSSH " + QString("PRIVATE KEY-----") << true;
        QTest::newRow("token") << "+a\n+key: sk-proj-" + filler << true;
        QTest::newRow("access key") << "+AKIA" + filler << true;
        QTest::newRow("assignment") << "+\"API_KEY\" = '" + filler << true;
        QTest::newRow("value in the next line") << "+password:\n-old\n+" + filler << true;
        QTest::newRow("address") << "+https://ada" + QString(":pw@host") << true;
        QTest::newRow("removed") << "-password=" + filler + "\n+a" << false;
        QTest::newRow("short value") << "+password=short" << false;
        QTest::newRow("end of a word") << "+task-list-item-checkbox-wrapper" << false;
    }
    void findsCredentialsWhereverThePiecesEnd()
    {
        QFETCH(QString, patch);
        for (qsizetype cut = 0; cut <= patch.size(); ++cut) {
            Credentials::Scan scan(Credentials::Scan::Lines::added);
            scan.read(patch.first(cut).toUtf8());
            scan.read(patch.sliced(cut).toUtf8());
            scan.finish();
            QTEST(scan.hasFound(), "hasFound");
        }
    }
};

QTEST_GUILESS_MAIN(GitRulesTest)
#include "GitRulesTest.moc"
