/*
 * Checks what ProjectFileSearch lets out of a project: which paths are allowed, which files can be
 * read as text, what the lists hold and what a search finds. The tests build their projects in a
 * TestFolder of their own. Some ask the same search object again after adding files, so it has to
 * see the folder as it is at the time of the call.
 */
#include "engine/files/ProjectFileSearch.h"

#include "base/Problem.h"
#include "tests/TestFolder.h"

#include <QTest>

#include <sys/stat.h>

class ProjectFileSearchTest : public QObject
{
    Q_OBJECT

private slots:
    void allows_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("allowed");
        QTest::newRow("source") << "src/main.tsx" << true;
        QTest::newRow("the project itself") << "" << true;
        QTest::newRow("hidden folder") << "src/.cache/a.js" << false;
        QTest::newRow("dependencies") << "Vendor/lib.js" << false;
        QTest::newRow("key") << "keys/Server.PEM" << false;
        QTest::newRow("environment") << "docs/app.environment.ts" << false;
        QTest::newRow("after going up") << "src/../secret/.env" << false;
        QTest::newRow("outside") << "../other/file" << false;
        // The path of "app2" begins with that of "app", so comparing the beginnings of the strings
        // would let it in.
        QTest::newRow("folder with the same beginning") << "../app2/file" << false;
        // Links are refused even though both of them point to something inside the project.
        QTest::newRow("through a link") << "shared/a.ts" << false;
        QTest::newRow("a link itself") << "link.ts" << false;
    }
    void allows()
    {
        QFETCH(QString, path);
        // The project may itself lie in a hidden folder.
        const TestFolder folder;
        const QString root = folder.path(".work/app");
        folder.write(".work/app/src/a.ts");
        QFile::link(root + "/src", root + "/shared");
        QFile::link(root + "/src/a.ts", root + "/link.ts");
        QTEST(ProjectFileSearch(root).allowed(root + '/' + path), "allowed");
    }

    void readsText_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QString>("problem");
        // The byte order mark has to survive, because the text is compared with the bytes that
        // were written.
        QTest::newRow("text") << QByteArray("\xEF\xBB\xBFgr\xC3\xBC\xC3\x9F") << "";
        QTest::newRow("empty") << QByteArray() << "";
        QTest::newRow("largest") << QByteArray(2'097'152, 'a') << "";
        QTest::newRow("too large") << QByteArray(2'097'153, 'a') << "This file exceeds the 2 MB preview limit.";
        QTest::newRow("picture") << QByteArray("\x89PNG") << "Text preview unavailable for this file.";
        // The byte C3 begins a character of two bytes, and the second is lacking.
        QTest::newRow("cut character") << QByteArray("a\xC3") << "Text preview unavailable for this file.";
        // The length is given because the literal would otherwise end at its zero byte.
        QTest::newRow("zero") << QByteArray("a\0b", 3) << "Text preview unavailable for this file.";
    }
    void readsText()
    {
        QFETCH(QByteArray, content);
        QFETCH(QString, problem);
        const TestFolder folder;
        const QString file = folder.write("a.txt", content);
        try {
            QCOMPARE(ProjectFileSearch(folder.path()).read(file).toUtf8(), content);
            QCOMPARE(problem, "");
        } catch (const Problem &heard) {
            QCOMPARE(heard.sentence(), problem);
        }
    }

    void readsNothingButFiles()
    {
        const TestFolder folder;
        folder.write("src/a.ts");
        // A plain open of a pipe for reading blocks until someone opens it for writing, so read()
        // would hang here if it just opened what it is given.
        mkfifo(qPrintable(folder.path("pipe")), 0600);
        for (const char *path : {"", "src", "pipe", "missing"})
            QVERIFY_THROWS_EXCEPTION(Problem, ProjectFileSearch(folder.path()).read(folder.path(path)));
    }

    void listsWhatPeopleWorkOn()
    {
        const TestFolder folder;
        for (const char *path : {"A10/x", "A9/x", "b/x", "z.txt", "a.txt", "node_modules/x.js", ".git/config"})
            folder.write(path);
        const ProjectFileSearch search(folder.path());

        QList<ProjectEntry> entries = search.entries(folder.path(), false);
        std::ranges::sort(entries, &ProjectFileSearch::comesBefore);
        QStringList names;
        for (const ProjectEntry &entry : entries)
            names << QDir(folder.path()).relativeFilePath(entry.path) + (entry.isFolder ? "/" : "");
        // Folders come before files, and numbers in names are compared by value, so 9 is before
        // 10.
        QCOMPARE(names, QStringList({"A9/", "A10/", "b/", "a.txt", "z.txt"}));
        // With true the files inside the folders are listed and the folders are not: three named
        // "x" and two texts.
        QCOMPARE(search.entries(folder.path(), true).size(), 5);
    }

    void endsInHugeProjects()
    {
        const TestFolder folder;
        folder.write("1/2/3/4/5/6/7/8/9/10/11/listed");
        // This file lies in twelve folders, one more than the list has to go down.
        folder.write("1/2/3/4/5/6/7/8/9/10/11/12/deeper");
        const ProjectFileSearch search(folder.path());
        QCOMPARE(search.entries(folder.path(), true).size(), 1);
        for (int i = 0; i < 5'100; ++i)
            folder.write("many/" + QString::number(i), {});
        const qsizetype listed = search.entries(folder.path(), true).size();
        // Of the 5,101 files within reach, between 4,901 and 4,999 have to be listed.
        QVERIFY2(listed < 5'000 && listed > 4'900, qPrintable(QString::number(listed)));
    }

    void findsByNameFirst()
    {
        const TestFolder folder;
        // "App.tsx" matches by its own name, "apps/main.ts" only by its folder, so it comes
        // second.
        const QStringList found{folder.write("src/App.tsx"), folder.write("apps/main.ts")};
        folder.write("other.ts");
        const ProjectFileSearch search(folder.path());
        QCOMPARE(search.matches(" app "), found);
        QCOMPARE(search.matches("  "), QStringList());
        for (int i = 0; i < 20; ++i)
            folder.write(QString("hit%1").arg(i));
        QCOMPARE(search.matches("hit").size(), 12);
    }
};

QTEST_GUILESS_MAIN(ProjectFileSearchTest)
#include "ProjectFileSearchTest.moc"
