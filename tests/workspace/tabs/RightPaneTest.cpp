#include "workspace/tabs/RightPane.h"
#include "tests/TestServices.h"
#include "workspace/chats/Chats.h"
#include "workspace/Workspace.h"

#include <QTemporaryDir>
#include <QTest>

class RightPaneTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsTheTabsOfAChatThatIsLeft()
    {
        const QTemporaryDir place;
        const QUrl shop = QUrl::fromLocalFile(place.path());
        TestServices services;
        Workspace workspace(services.forWorkspace());
        LibraryState &library = *workspace.library();
        library.change().threads = {{.folder = shop}, {.folder = shop}};
        const QUuid hats = library.content().threads[0].id, shoes = library.content().threads[1].id;
        const auto stored = [&] { return library.chat(hats)->projectTabs; };

        workspace.chats()->select(hats);
        workspace.pane()->tabs = {{QUuid::createUuid(), {TabPane::files}}};
        workspace.chats()->select(shoes);
        QCOMPARE(stored()->local.size(), 1);

        // The pane of this chat was hidden, so what is in the pane now is not the chat's.
        library.changeChat(hats)->projectTabs = ProjectTabs{{}, {}, true};
        workspace.pane()->hiddenPanes = {hats};
        workspace.chats()->select(hats);
        workspace.chats()->select(shoes);
        QVERIFY(stored()->local.isEmpty());
        workspace.chats()->select(hats);
        workspace.pane()->setBrowser(true);
        workspace.pane()->hiddenPanes.clear();
        workspace.chats()->select(shoes);
        QCOMPARE(stored()->local.size(), 1);
        QVERIFY(!stored()->hidden);
    }
};

QTEST_GUILESS_MAIN(RightPaneTest)
#include "RightPaneTest.moc"
