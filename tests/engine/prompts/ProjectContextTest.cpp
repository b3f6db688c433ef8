/*
 * Tests the short description of a project that goes into the prompts. stack() is given folders
 * filled from the data rows and must name the signs it finds there, from file names and from the
 * packages in package.json. The remaining tests cover links, a folder that does not exist and the
 * wording for limited and full access.
 */
#include "engine/prompts/ProjectContext.h"

#include "tests/TestFolder.h"

#include <QTest>

class ProjectContextTest : public QObject
{
    Q_OBJECT

private slots:
    void recognisesTheStack_data()
    {
        QTest::addColumn<QStringList>("files");
        QTest::addColumn<QByteArray>("package");
        QTest::addColumn<QString>("stack");
        // Files that only the system or git keeps do not count as content, while a lone .env in
        // the next row does, though it tells nothing about the stack.
        QTest::newRow("housekeeping") << QStringList{".git/config", ".DS_Store"} << QByteArray() << "Empty folder";
        QTest::newRow("hidden work") << QStringList{".env"} << QByteArray() << "Unknown stack";
        QTest::newRow("Swift") << QStringList{"Package.swift", "App.xcodeproj/x"} << QByteArray()
                               << "Package.swift, Xcode, Swift";
        // Names are compared exactly. On a file system that ignores case, merely asking whether
        // index.html exists would say yes here.
        QTest::newRow("other case") << QStringList{"INDEX.HTML"} << QByteArray() << "Unknown stack";
        // vite is in both lists but is named once, left-pad is not worth naming, and react comes
        // before vite although the file has them the other way round.
        QTest::newRow("frameworks") << QStringList{"index.html"}
                                    << QByteArray(R"({"dependencies":{"vite":"1","left-pad":"1"},)"
                                                  R"("devDependencies":{"react":"1","vite":"1"}})")
                                    << "package.json, index.html, react, vite";
        QTest::newRow("scoped") << QStringList{} << QByteArray(R"({"devDependencies":{"@angular/core":"1"}})")
                                << "package.json, @angular/core";
        // Valid JSON that is not an object yields no frameworks, but the file itself is still a
        // sign.
        QTest::newRow("no object") << QStringList{} << QByteArray(R"(["react"])") << "package.json";
    }
    void recognisesTheStack()
    {
        QFETCH(QStringList, files);
        QFETCH(QByteArray, package);
        const TestFolder folder;
        for (const QString &file : files)
            folder.write(file);
        // Rows without package content get no package.json, since its mere presence would be named
        // in the stack.
        if (!package.isEmpty())
            folder.write("package.json", package);
        QTEST(ProjectContext::stack(folder.path()), "stack");
    }

    void readsNothingThroughLinks()
    {
        const TestFolder folder, outside;
        // The link's name is seen in the folder, but react, which stands only in the file behind
        // it, must not appear.
        QFile::link(outside.write("package.json", R"({"dependencies":{"react":"1"}})"), folder.path("package.json"));
        QCOMPARE(ProjectContext::stack(folder.path()), "package.json");
    }

    void tellsHowFarToGo()
    {
        // A folder that cannot be found is described as Unknown, unlike one that is there but
        // empty.
        QCOMPARE(ProjectContext::guidance("/missing", true),
            "Project context for coding tasks. Initial root signals: Unknown.\n"
            "Full access enabled for this chat. Never read credentials.");
        QVERIFY(
            ProjectContext::guidance("/missing", false).endsWith("outbound network access. Never read credentials."));
        // Commands are told the home folder with either kind of access.
        for (const bool fullAccess : {false, true})
            QVERIFY(ProjectContext::commandGuidance(fullAccess).contains(QDir::homePath()));
    }
};

QTEST_GUILESS_MAIN(ProjectContextTest)
#include "ProjectContextTest.moc"
