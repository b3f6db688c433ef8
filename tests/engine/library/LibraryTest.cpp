#include "engine/library/Library.h"
#include "base/JsonReader.h"
#include "base/JsonWriter.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>

using Outcome = Line::Step::Outcome;
using Place = ProjectTabs::Place;

// JSON that can be read in a test.
static QByteArray quoted(QByteArray json)
{
    return json.replace('\'', '"');
}

class LibraryTest : public QObject
{
    Q_OBJECT

private slots:
    void storesEachFieldUnderItsName()
    {
        const QUuid id("0f8fad5b-d9cb-469f-a165-70867728950e");
        Library library;
        ThreadInfo chat{.id = id, .folder = QUrl("file:///home/ada/my%20site"), .pinned = true, .name = "Shop"};
        chat.lines = {Line{.id = id, .user = true, .text = "Hello\n", .created = Date{12.25}}};
        chat.lines[0].steps = {{.id = "a:1", .offset = 3, .title = "read", .outcome = Outcome::commandDenied}};
        chat.projectTabs = ProjectTabs{{{{{Place::files}, {Place::folder, "src"}}, {}, true}}, 1, false};
        library.threads = {chat};
        library.projectPermissions["/home/ada/my site"] = {"?", 7, {0.1}, true, false, {{id, {"digest"}}}};
        library.current = id;

        const QByteArray json = toJson(library);
        QCOMPARE(json,
            quoted("{'threads':[{'id':'0F8FAD5B-D9CB-469F-A165-70867728950E','folder':'file:///home/ada/my%20site',"
                   "'lines':[{'id':'0F8FAD5B-D9CB-469F-A165-70867728950E','user':true,'text':'Hello\\n','steps':["
                   "{'id':'a:1','offset':3,'title':'read','outcome':'Command denied'}],'created':12.25}],'pinned':true,"
                   "'name':'Shop','projectTabs':{'local':[{'history':[{'files':{}},{'folder':{'_0':'src'}}],"
                   "'forward':[],'selected':true}],'previewSlot':1,'hidden':false}}],'projectPermissions':"
                   "{'/home/ada/my site':{'bookmark':'Pw==','fileNumber':7,'created':0.1,'automatic':true,"
                   "'routineChecks':false,'commandsByChat':['0F8FAD5B-D9CB-469F-A165-70867728950E',['ZGlnZXN0']]}},"
                   "'current':'0F8FAD5B-D9CB-469F-A165-70867728950E'}"));
        QCOMPARE(fromJson<Library>(json), library);
    }

    void inventsNothingForWhatWasNotStored()
    {
        QCOMPARE(fromJson<Library>(quoted("{'threads':[], 'scheduled': null, 'later': [1]}")), Library());
        const QByteArray line = quoted("{'id':'0F8FAD5B-D9CB-469F-A165-70867728950E','user':true,'text':''}");
        QVERIFY(!fromJson<Line>(line).created);
    }

    void refusesWhatDoesNotFit_data()
    {
        QTest::addColumn<QByteArray>("json");
        QTest::addColumn<QString>("problem");
        const auto step = [](const QByteArray &field) {
            const QByteArray id = "'id':'0F8FAD5B-D9CB-469F-A165-70867728950E',";
            return quoted("{'threads':[{" + id + "'folder':'file:///a','pinned':false,'lines':[{" + id +
                          "'user':true,'text':'','steps':[{'id':'','offset':0,'title':''," + field + "}]}]}]}");
        };
        QTest::newRow("no chats") << QByteArray("{}") << "threads is missing";
        QTest::newRow("the name of a case")
            << step("'outcome':'failed'") << "threads[0].lines[0].steps[0].outcome has the unknown value \"failed\"";
        QTest::newRow("wrong type") << step("'additions':'2'")
                                    << "threads[0].lines[0].steps[0].additions has the wrong type";
    }
    void refusesWhatDoesNotFit()
    {
        QFETCH(QByteArray, json);
        QFETCH(QString, problem);
        try {
            fromJson<Library>(json);
            QFAIL("It was read.");
        } catch (const JsonError &error) {
            QCOMPARE(error.what(), problem);
        }
    }

    void aStepKeepsItsFirstTitleAndRefusal()
    {
        Line line;
        line.markTool("1", Outcome::failed);
        line.trackTool("1", "bash", 6);
        line.trackTool("1", "bash", 6);
        QCOMPARE(line.steps, (QList<Line::Step>{{.id = "1", .offset = 6, .title = "bash"}}));
        line.trackTool("1", "List files", 9);
        QCOMPARE(line.steps[0].title, "bash");
        QCOMPARE(line.steps[0].detail, "List files");
        line.markTool("1", Outcome::commandDenied);
        line.markTool("1", Outcome::failed);
        QCOMPARE(line.steps[0].outcome, Outcome::commandDenied);
        line.markTool("1", Outcome::stopped);
        QCOMPARE(line.steps[0].outcome, Outcome::stopped);
    }

    void theTitleLineShowsTheFirstLineOfTheFirstRequest_data()
    {
        QTest::addColumn<QString>("request");
        QTest::addColumn<QString>("title");
        const QString full = QString("👩‍👧").repeated(160);
        QTest::newRow("two lines") << "Owls\r\nand bats"
                                   << "Owls";
        QTest::newRow("paragraph separator") << "Owls\u2029and bats"
                                             << "Owls";
        QTest::newRow("fits exactly") << full + "\nmore" << full;
        QTest::newRow("one too many") << full + "s" << full + "…";
        QTest::newRow("first line empty") << "\nOwls"
                                          << "\nOwls";
    }
    void theTitleLineShowsTheFirstLineOfTheFirstRequest()
    {
        QFETCH(QString, request);
        QFETCH(QString, title);
        ThreadInfo chat{.lines = {{.user = true, .text = request}}};
        QCOMPARE(chat.conversationTitle(), title);
        chat.name = "Birds";
        QCOMPARE(chat.conversationTitle(), "Birds");
    }

    void remembersTheNewestEditsWithinABudget()
    {
        const auto edit = [](const QString &path, int size) { return SavedEdit{path, QString(size, 'x'), {}}; };
        const auto paths = [](const ThreadInfo &chat) {
            QStringList paths;
            for (const SavedEdit &edit : chat.savedEdits)
                paths.append(edit.path);
            return paths;
        };
        ThreadInfo chat;
        chat.savedEdits = {edit("a", 200000), edit("b", 50000), edit("a", 1)};
        chat.rememberEdit(edit("c", 162144), "c");
        QCOMPARE(paths(chat), (QStringList{"c", "b", "a"}));
        chat.rememberEdit({}, "b");
        QCOMPARE(paths(chat), (QStringList{"c", "a"}));
        chat.rememberEdit(edit("d", 262145), "d");
        QCOMPARE(paths(chat), QStringList{"d"});
        for (int i = 0; i < 85; ++i)
            chat.rememberEdit(edit(QString::number(i), 1), QString::number(i));
        QCOMPARE(chat.savedEdits.size(), 80);
        QCOMPARE(chat.savedEdits.last().path, "5");
    }

    void knowsAFolderByItsIdentity()
    {
        QTemporaryDir place;
        const QString project = place.filePath("project"), moved = place.filePath("moved");
        QVERIFY(QDir().mkdir(project));
        const auto permission = ProjectPermission::of(project);
        QVERIFY(permission && permission->matches(project));
        const auto stored = fromJson<ProjectPermission>(toJson(*permission));
        QVERIFY(stored.matches(project));

        QVERIFY(QDir().rename(project, moved));
        QVERIFY(!stored.matches(project));
        QVERIFY(stored.matches(moved));
        QVERIFY(QFile::link(moved, project));
        QVERIFY(!stored.matches(project));
        QVERIFY(!ProjectPermission::of(project));
        QVERIFY(QFile::remove(project));
        QVERIFY(QDir().rmdir(moved) && QDir().mkdir(moved));
        QVERIFY(!stored.matches(moved));
    }
};

QTEST_GUILESS_MAIN(LibraryTest)
#include "LibraryTest.moc"
