/*
 * Checks how the open tabs of a project are stored and found again. ProjectTabs::capture turns
 * panes into places relative to the root and drops those that can't be stored. Place::find and
 * Entry::restore go the other way and leave out what no longer exists in the folder. Stored
 * histories run from the oldest place to the current one, which differs from the pane and back
 * stack of an open tab.
 */
#include "engine/tabs/ProjectTabs.h"

#include "base/JsonReader.h"
#include "base/JsonWriter.h"
#include "tests/TestFolder.h"

#include <QTest>

using Place = ProjectTabs::Place;

static const QString root = QStringLiteral("/home/a/site");

// The stack of panes ahead stays empty.
static OpenTab tab(const TabPane &pane, const QList<TabPane> &backStack = {})
{
    return {{pane, backStack}};
}

class ProjectTabsTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsWhatShowsTheProject()
    {
        // Of these four only the file list can be stored, so it alone precedes the folder in the
        // expected history.
        const QList<TabPane> before = {
            {TabPane::start}, {TabPane::files}, {TabPane::page}, {TabPane::document, "/etc/a"}};
        OpenTab preview = tab({TabPane::page});
        preview.isSitePreview = true;
        // The path in "site2" begins with the root's text but lies in another folder, so its tab
        // must go.
        QList<OpenTab> tabs = {tab({TabPane::directory, root + "/src"}, before), preview, tab({TabPane::page}),
            tab({TabPane::document, "/home/a/site2/x"}), tab({TabPane::changes})};
        tabs[4].isSelected = true;

        const auto captured = ProjectTabs::capture(tabs, root, false);
        const ProjectTabs expected{
            {{{{Place::files}, {Place::folder, "src"}}, {}, false}, {{{Place::changes}}, {}, true}}, 1, false};
        QCOMPARE(captured, expected);
        // Had capture returned nothing, the comparison above would have ended the test before this
        // access.
        QCOMPARE(fromJson<ProjectTabs>(toJson(*captured)), expected);
    }

    void findsStoredPlacesAgain()
    {
        const TestFolder folder;
        folder.write("src/a.ts");
        // The folder .git really exists here, so its refusal below can't come from absence.
        folder.write(".git/config");
        QCOMPARE(Place({Place::document, "src/a.ts"}).find(folder.path()).value_or(""), folder.path("src/a.ts"));
        QCOMPARE(Place({Place::folder, "src"}).find(folder.path()).value_or(""), folder.path("src"));
        // Refused are a kind that doesn't fit what is on disk, a path that climbs out of the root,
        // an absolute or empty one, and a file that doesn't exist.
        for (const Place &place : {Place{Place::document, "src"}, Place{Place::folder, "src/a.ts"},
                 Place{Place::folder, ".git"}, Place{Place::folder, "src/../.."}, Place{Place::folder, "/etc"},
                 Place{Place::folder, ""}, Place{Place::document, "gone.ts"}})
            QVERIFY2(!place.find(folder.path()), qPrintable(place.path));
    }

    void restoresWhatIsLeftOfAHistory()
    {
        const TestFolder folder;
        folder.write("src/a.ts");
        const Place gone{Place::document, "gone.ts"};
        // The last place of the history is the current one. As it is gone, the folder before it
        // takes over, and a start pane is put at the bottom of the back stack.
        const ProjectTabs::Entry entry{
            {{Place::files}, {Place::folder, "src"}, gone}, {{Place::changes}, gone, {Place::document, "src/a.ts"}}};
        const PaneHistory expected{{TabPane::directory, folder.path("src")}, {{TabPane::start}, {TabPane::files}},
            {{TabPane::changes}, {TabPane::document, folder.path("src/a.ts")}}};
        QCOMPARE(entry.restore(folder.path()), expected);
        // Places ahead can't save an entry whose own history has nothing left.
        QVERIFY(!ProjectTabs::Entry({{gone}, {{Place::files}}}).restore(folder.path()));
    }

    void labelsAPaneWithinItsProject_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("label");
        QTest::newRow("below the root") << root + "/src/a.ts" << "src/a.ts";
        QTest::newRow("the root itself") << root << "site";
        // The root's text alone as a beginning isn't enough; outside the project only the file's
        // name is shown.
        QTest::newRow("beside the root") << root + "2/src/a.ts" << "a.ts";
    }
    void labelsAPaneWithinItsProject()
    {
        QFETCH(QString, path);
        QTEST(TabPane({TabPane::directory, path}).projectLabel(root), "label");
    }

    void keepsAShortHistory()
    {
        // Sixteen steps back plus the current pane make 17. In the second tab the last sixteen
        // steps are web pages, which can't be stored. Nothing but the current pane remains, so the
        // cut comes before the sorting out; otherwise older file lists would move up.
        const QList<TabPane> files(20, {TabPane::files}), pages(16, {TabPane::page});
        const auto captured =
            ProjectTabs::capture({tab({TabPane::changes}, files), tab({TabPane::changes}, files + pages)}, root, false);
        QCOMPARE(captured->local[0].history.size(), 17);
        QCOMPARE(captured->local[1].history, QList<Place>{{Place::changes}});
    }

    void keepsAnEmptyPaneOnlyWhenItIsHidden()
    {
        QVERIFY(!ProjectTabs::capture({tab({TabPane::page})}, root, false));
        // Without tabs there is still the hidden state to remember, while the visible pane above
        // leaves nothing to store.
        QCOMPARE(ProjectTabs::capture({}, root, true), (ProjectTabs{{}, {}, true}));
    }
};

QTEST_GUILESS_MAIN(ProjectTabsTest)
#include "ProjectTabsTest.moc"
