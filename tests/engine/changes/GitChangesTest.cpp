#include "engine/changes/GitChanges.h"
#include "engine/changes/ReviewTree.h"
#include "tests/resultOf.h"
#include "tests/TestRepository.h"

#include <QTest>

using namespace Qt::StringLiterals;

class GitChangesTest : public QObject
{
    Q_OBJECT

private:
    GitHome m_home;

    static FileSummary review(const QString &folder, const std::optional<QString> &base = {})
    {
        return resultOf(GitChanges::inspect({.folder = folder, .review = true, .base = base}));
    }

    // "a.txt +1 -2, new b.png ?"
    static QString listed(const FileSummary &summary)
    {
        QStringList files;
        for (const Change &file : summary.files) {
            const QString kind = QStringList{"", "new ", "preview "}[int(file.kind)];
            files.append(kind + file.id + (file.counted ? u" +%1 -%2"_s.arg(file.plus).arg(file.minus) : u" ?"_s));
        }
        return files.join(", ");
    }

    static GitChanges::Details details(const QString &folder, const QString &id)
    {
        const FileSummary summary = review(folder);
        const auto change = std::ranges::find(summary.files, id, &Change::id);
        if (change == summary.files.end())
            qFatal("%s is not among: %s", qPrintable(id), qPrintable(listed(summary)));
        return resultOf(GitChanges::details(*change, folder));
    }

private slots:
    void listsWhatHasChanged_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("files");
        QTest::newRow("edited, new, binary") << "echo two > a.txt; printf 'x\\ny' > b; :> c; printf '\\0' > d; "
                                                "printf '\\0' > e; git add e"
                                             << "a.txt +1 -1, new b +2 -0, new c +0 -0, new d ?, e ?";
        QTest::newRow("without commits") << "git update-ref -d HEAD; echo b > b"
                                         << "new a.txt +1 -0, new b +1 -0";
        QTest::newRow("no longer tracked") << "git rm -q --cached a.txt"
                                           << "a.txt +0 -1";
        QTest::newRow("repository in a subfolder") << "git init -q sub"
                                                   << "new sub ?";
        QTest::newRow("the largest text") << "head -c 524287 /dev/zero | tr '\\0' x | tee b > c; echo >> c"
                                          << "new b +1 -0, new c ?";
        QTest::newRow("in natural order") << "mkdir a A; touch f10 f9 a/1 A/2 a/3 b; git add b"
                                          << "new A/2 +0 -0, new a/1 +0 -0, new a/3 +0 -0, b +0 -0, new f9 +0 -0, "
                                             "new f10 +0 -0";
    }
    void listsWhatHasChanged()
    {
        QFETCH(QString, script);
        const TestRepository repository;
        repository.begin();
        repository.sh(script);
        QTEST(listed(review(repository.path())), "files");
    }

    void comparesAgainstTheBase_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("chosen");
        QTest::addColumn<QString>("comparison");
        const QString remotes =
            "git update-ref refs/remotes/a/main main; git update-ref refs/remotes/origin/main main; "
            "git symbolic-ref refs/remotes/origin/HEAD refs/remotes/origin/main; ";
        QTest::newRow("main") << remotes << "none"
                              << "refs/heads/main";
        QTest::newRow("origin before others") << remotes + "git branch -qD main" << "none"
                                              << "refs/remotes/origin/main";
        QTest::newRow("a main without common history")
            << remotes + "git branch -f main $(git commit-tree -m Other HEAD^{tree})" << "none"
            << "refs/remotes/origin/main";
        QTest::newRow("detached") << "git switch -q --detach"
                                  << "none"
                                  << "refs/heads/main";
        QTest::newRow("a tag") << "git tag v1 main"
                               << "refs/tags/v1"
                               << "refs/tags/v1";
        QTest::newRow("the working tree") << remotes << ""
                                          << "";
        QTest::newRow("no ref of the list") << remotes << "HEAD~1"
                                            << "";
    }
    void comparesAgainstTheBase()
    {
        QFETCH(QString, script);
        QFETCH(QString, chosen);
        QFETCH(QString, comparison);
        const TestRepository repository;
        repository.begin();
        repository.sh("git switch -qc work; seq 5 > b; git add b; git commit -qm Second; seq 2 > a.txt;" + script);

        const FileSummary summary = review(repository.path(), chosen == "none" ? std::optional<QString>() : chosen);
        QCOMPARE(summary.comparison, comparison);
        QCOMPARE(summary.branch, repository.sh("git branch --show-current"));
        QVERIFY(!summary.refs.contains("refs/heads/" + *summary.branch));
        QVERIFY(!summary.refs.contains("refs/remotes/origin/HEAD"));
        const QString totals = repository.sh(
            comparison.isEmpty() ? "git diff --shortstat HEAD" : "git diff --shortstat --merge-base " + comparison);
        QCOMPARE(
            totals.section(", ", 1), u"%1 insertions(+), %2 deletion(-)"_s.arg(summary.plus()).arg(summary.minus()));
    }

    void listsEightyNewFiles()
    {
        const TestRepository repository;
        repository.begin();
        repository.sh("touch $(seq 80)");
        QVERIFY(!review(repository.path()).limited);
        repository.write("81");
        const FileSummary summary = review(repository.path());
        QVERIFY(summary.limited);
        QCOMPARE(summary.files.size(), 80);
    }

    void aRefreshOfTheIndexGivesWayToOthers_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("state");
        const auto row = [](const char *name, QString script, QString state) {
            QTest::newRow(name) << script << state;
        };
        row("alone", "", "");
        row("another git has the lock", "touch .git/index.lock", "a.txt\n.git/index.lock");
        // A filter tells by the only thing that it may write that the refresh goes on.
        row("another git stages meanwhile",
            "git config filter.f.clean 'touch .git/objects/late; sleep 1; cat'; echo 'a.txt filter=f' > "
            ".git/info/attributes; (until [ -e .git/objects/late ]; do sleep 0.05; done; touch b; git add b) "
            ">/dev/null 2>&1 &",
            "a.txt\nb");
    }
    void aRefreshOfTheIndexGivesWayToOthers()
    {
        QFETCH(QString, script);
        const TestRepository repository;
        repository.begin();
        repository.sh("touch -d '1 hour ago' a.txt;" + script);
        resultOf(GitChanges::refreshIndex(repository.path()));
        // What git has to read next time, what is staged, and the lock.
        QTEST(QString(repository.sh("git diff-files --name-only; git diff --cached --name-only;"
                                    "ls .git/*.lock 2>&- || true")),
            "state");
    }

    void aSubfolderListsItsOwnFiles()
    {
        const TestRepository repository;
        repository.write("site/b", "b\n");
        repository.begin();
        repository.sh("git add .; git commit -qm Site; echo x | tee a.txt new site/b site/c");
        qputenv("GIT_DIR", "/nowhere");
        QCOMPARE(listed(review(repository.path("site"))), "b +1 -1, new c +1 -0");
        QVERIFY(details(repository.path("site"), "b").text.endsWith("\n-b\n+x\n"));
        qunsetenv("GIT_DIR");
    }

    void eachOddNameShowsItsOwnChange()
    {
        const TestRepository repository;
        repository.begin();
        const QString fill = R"sh(for name in $'a\tb' $'a\nb' -p '*' '<b>x' $'caf\xe8' $'caf\xe9'
                                  do echo "$name" | md5sum > "./$name"; done; )sh";
        for (const QString &script : {fill, u"git add ."_s}) {
            repository.sh(script);
            const FileSummary summary = review(repository.path());
            QSet<QString> ids;
            for (const Change &change : summary.files) {
                const auto [text, canOpen] = resultOf(GitChanges::details(change, repository.path()));
                const QString hash = QCryptographicHash::hash(change.bytes + '\n', QCryptographicHash::Md5).toHex();
                QVERIFY2(text.contains('+' + hash) && text.count("  -") == 1, qPrintable(text));
                QCOMPARE(canOpen, !change.id.startsWith("caf"));
                ids.insert(change.id);
            }
            QCOMPARE(ids.size(), 7);
        }
    }

    void showsAChange_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("id");
        QTest::addColumn<QString>("ending");
        QTest::addColumn<bool>("canOpen");
        const auto row = [](const char *name, QString script, QString id, QString ending, bool canOpen) {
            QTest::newRow(name) << script << id << ending << canOpen;
        };
        row("new", "printf 'x\\n\\n' > b", "b", "+x\n+", true);
        row("empty", "touch b", "b", "Empty file", true);
        row("deleted", "rm a.txt", "a.txt", "\n-one\n", false);
        row("hidden", "echo x > .env", ".env", "+x", false);
        row("link to the outside", "ln -s /etc/passwd b", "b", "Preview unavailable for this file.", false);
        row("all lines", "seq 1500 > b", "b", "\n+1500", true);
        row("new and too long", "seq 1501 > b", "b", "\n+1500\nPreview limited to 1,500 lines.", true);
        row("too long a diff", "seq 99999 >> a.txt", "a.txt", "\n+1494\nPreview limited to 1,500 lines.", true);
        row("an unchanged empty line",
            "git config diff.suppressBlankEmpty true; echo > a.txt; git commit -qam Blank; "
            "echo x >> a.txt",
            "a.txt", "\n \n+x\n", true);
    }
    void showsAChange()
    {
        QFETCH(QString, script);
        QFETCH(QString, id);
        QFETCH(QString, ending);
        const TestRepository repository;
        repository.begin();
        repository.sh(script);
        const auto [text, canOpen] = details(repository.path(), id);
        QCOMPARE(text.right(ending.size()), ending);
        QTEST(canOpen, "canOpen");
    }

    void aFailureIsNotTakenForNoChanges()
    {
        const TestRepository repository;
        repository.begin();
        repository.sh("echo damaged > .git/index");
        const FileSummary summary = review(repository.path());
        QVERIFY2(summary.failure.contains("index"), qPrintable(summary.failure));
        QCOMPARE(summary.branch, "main");
        QCOMPARE(problemOf(GitChanges::details({"a.txt"}, repository.path())), summary.failure);
    }

    void withoutGitItListsWhatTheAgentHasSaved()
    {
        const TestFolder folder, outside;
        const QString patch = "@@ -1 +1,2 @@\n-a\n+b\n+c";
        const GitChanges::Inspection inspection{folder.path(),
            {folder.write("kept", "b\nc\n"), folder.write("edited"), folder.write(".hidden"), outside.write("other")},
            {*SavedEdit::of("kept", patch, "b\nc\n"), *SavedEdit::of("edited", patch, "b\nc\n")}};
        const FileSummary summary = resultOf(GitChanges::inspect(inspection));
        QVERIFY(!summary.branch);
        QCOMPARE(listed(summary), "kept +2 -1, preview edited ?");
        const auto textOf = [&](int file) {
            return resultOf(GitChanges::details(summary.files[file], folder.path())).text;
        };
        QCOMPARE(textOf(0), patch);
        QCOMPARE(textOf(1), "x");
        folder.write("kept");
        QCOMPARE(textOf(0), "File changed since this edit. Refresh Changes.");
    }

    void runsNoProgramThatTheAgentHasPlanted_data()
    {
        QTest::addColumn<QString>("script");
        const QString plant =
            "git config filter.x.clean 'touch ~/mark; cat'; git config diff.x.textconv 'touch ~/mark; cat'; "
            "git config core.fsmonitor 'touch ~/mark'; echo '* filter=x diff=x' > .gitattributes; "
            "echo two > a.txt; ";
        QTest::newRow("the folder as a bare repository")
            << plant + "git config core.worktree \"$PWD\"; mv .git/* .; rmdir .git";
        QTest::newRow("a submodule") << "git config diff.submodule diff; git clone -q . sub; git add sub 2>&-; "
                                        "git commit -qm Sub; cd sub; echo more >> a.txt; git commit -qam More; " +
                                            plant + "printf 'two\\nmore\\n' > a.txt";
    }
    void runsNoProgramThatTheAgentHasPlanted()
    {
        QFETCH(QString, script);
        const TestRepository repository;
        repository.begin();
        repository.sh(script);
        for (const Change &change : review(repository.path()).files)
            resultOf(GitChanges::details(change, repository.path()));
        QVERIFY(!QFile::remove(m_home.path("mark")));
        // The trap works.
        repository.sh("git diff HEAD --");
        QVERIFY(QFile::remove(m_home.path("mark")));
    }

    void groupsFilesByFolders_data()
    {
        QTest::addColumn<QString>("collapsed");
        QTest::addColumn<QString>("rows");
        QTest::newRow("open") << ""
                              << "a/| b/|  c| d|ab/| e|f|f/| g";
        QTest::newRow("outer") << "a"
                               << "a/|ab/| e|f|f/| g";
        QTest::newRow("inner") << "a/b"
                               << "a/| b/| d|ab/| e|f|f/| g";
    }
    void groupsFilesByFolders()
    {
        QFETCH(QString, collapsed);
        // The file "f" was deleted to make room for the folder.
        const Change files[] = {{"a/b/c"}, {"a/d"}, {"ab/e"}, {"f"}, {"f/g"}};
        QStringList rows;
        for (const auto &row : ReviewTree::rows({files, files + 1, files + 2, files + 3, files + 4}, {collapsed}))
            rows.append(QString(row.level, ' ') + row.name + (row.file ? "" : "/"));
        QTEST(rows.join('|'), "rows");
    }
};

QTEST_GUILESS_MAIN(GitChangesTest)
#include "GitChangesTest.moc"
