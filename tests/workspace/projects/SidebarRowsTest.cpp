#include "tests/SampleChats.h"
#include "tests/TestServices.h"
#include "workspace/chats/Chats.h"
#include "workspace/projects/Projects.h"

#include <QAbstractItemModelTester>
#include <QSignalSpy>
#include <QTest>

using namespace Qt::StringLiterals;

struct SidebarDesk
{
    TestServices services;
    Workspace workspace{services.forWorkspace()};
    Chats &chats = *workspace.chats();
    ProjectList &projects = *workspace.projects()->list();
    SidebarRows &sidebar = *workspace.projects()->sidebar();
    Preferences &preferences = *workspace.preferences();
    QAbstractItemModelTester isSound{sidebar.rows()};

    SampleChats sample{workspace};
    const QUrl owls = QUrl::fromLocalFile("/p/owls"), bats = QUrl::fromLocalFile("/p/bats");
    const QUuid page10 = sample.add("/p/owls", "Page 10");
    const QUuid night = sample.add("/p/bats", "Night");
    const QUuid page2 = sample.add("/p/owls", "page 2");
    const QUuid unnamed = sample.add("/p/owls", "");

    /// A project is in brackets, with "+" when it is collapsed and "0" when it has no chats.
    QString listed()
    {
        sample.announce();
        QStringList texts;
        for (const SidebarRow &row : sidebar.rows()->records()) {
            const QString marks = (row.collapsed ? u"+"_s : QString()) + (row.hasChats ? QString() : u"0"_s);
            const QString project = u'[' + (row.title + u' ' + row.path).trimmed() + u']' + marks;
            texts.append(row.kind == SidebarRow::Kind::project ? project : row.title);
        }
        return texts.join(", ");
    }
};

class SidebarRowsTest : public QObject
{
    Q_OBJECT

private slots:
    void listsPinnedChatsApartAndSortsWithinGroups()
    {
        SidebarDesk test;
        QCOMPARE(test.listed(), "Projects, [owls], Page 10, page 2, New chat, [bats], Night");
        test.preferences.setAlphabeticalChats(true);
        QCOMPARE(test.listed(), "Projects, [owls], New chat, page 2, Page 10, [bats], Night");
        test.chats.pin(test.page10);
        test.chats.pin(test.night);
        QCOMPARE(test.listed(), "Pinned, Night, Page 10, Projects, [owls], New chat, page 2, [bats]0");
        test.chats.rename(test.night, "Zenith");
        QCOMPARE(test.listed(), "Pinned, Page 10, Zenith, Projects, [owls], New chat, page 2, [bats]0");
        test.chats.pin(test.sample.add("", "No project"));
        QCOMPARE(test.listed(), "Pinned, No project, Page 10, Zenith, Projects, [owls], New chat, page 2, [bats]0");
    }

    void onlyThisProjectFollowsTheProjectOnTheScreen()
    {
        SidebarDesk test;
        test.chats.pin(test.page10);
        test.preferences.setCurrentProjectOnly(true);
        QCOMPARE(test.listed(), "Pinned, Page 10, Projects, [owls], page 2, New chat, [bats], Night");
        test.chats.select(test.night);
        QCOMPARE(test.listed(), "Projects, [bats], Night");
        test.projects.removeSidebarProject(test.bats);
        QCOMPARE(test.listed(), "Pinned, Page 10, Projects, [owls], page 2, New chat");
        test.chats.startChatIn(QUrl::fromLocalFile("/p/new"));
        QCOMPARE(test.listed(), "Projects, [new]0");
    }

    void aRemovedProjectIsListedNowhereUntilItIsRestored()
    {
        SidebarDesk test;
        test.chats.pin(test.page10);
        test.chats.select(test.night);
        test.preferences.setCurrentProjectOnly(true);
        test.projects.renameProject(test.owls, "Birds");
        test.projects.removeSidebarProject(test.owls);
        QCOMPARE(test.listed(), "Projects, [bats], Night");
        QCOMPARE(test.sidebar.removedProjects().first().toMap()["title"], "Birds · /p/owls");
        test.sidebar.restore(test.owls);
        QCOMPARE(test.listed(), "Pinned, Page 10, Projects, [Birds], page 2, New chat, [bats], Night");
    }

    void collapsingAllConcernsWhatIsListed()
    {
        SidebarDesk test;
        test.chats.select(test.night);
        test.sidebar.toggleProject(test.owls);
        QCOMPARE(test.listed(), "Projects, [owls]+, [bats], Night");
        QCOMPARE(test.sidebar.rowOf(test.page2), -1);
        test.preferences.setCurrentProjectOnly(true);
        test.sidebar.collapseAll();
        test.preferences.setCurrentProjectOnly(false);
        QCOMPARE(test.listed(), "Projects, [owls], Page 10, page 2, New chat, [bats]+");
    }

    void projectsOfOneNameShowWhereTheyLie()
    {
        SidebarDesk test;
        test.projects.renameProject(test.bats, "OWLS");
        test.sample.announce();
        test.sidebar.collapseAll();
        QCOMPARE(test.listed(), "Projects, [owls /p]+, [OWLS /p/bats]+");
        test.chats.select(test.night);
        test.preferences.setCurrentProjectOnly(true);
        QCOMPARE(test.listed(), "Projects, [OWLS], Night");
    }

    void aSwitchOrAGrowingReplyChangesNoRow()
    {
        SidebarDesk test;
        test.sample.announce();
        const QSignalSpy changes(&test.sidebar, &SidebarRows::aboutToChange);
        test.chats.select(test.night);
        test.workspace.library()->changeChat(test.night)->lines.append({.text = "More"});
        test.sample.announce();
        QCOMPARE(changes.size(), 0);
    }
};

QTEST_GUILESS_MAIN(SidebarRowsTest)
#include "SidebarRowsTest.moc"
