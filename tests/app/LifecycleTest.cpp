#include "app/Lifecycle.h"
#include "engine/library/LibraryWriter.h"
#include "tests/resultOf.h"
#include "tests/TestFolder.h"
#include "tests/TestServices.h"
#include "workspace/chats/Chats.h"
#include "workspace/sidechat/SideChats.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/Workspace.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

class LifecycleTest : public QObject
{
    Q_OBJECT

private slots:
    void aRestoredPreviewLoadsAfterTheFirstFrameWithItsChat()
    {
        const TestFolder data;
        qputenv("XDG_DATA_HOME", data.path().toUtf8());
        data.write("site/index.html");
        TestServices services;
        Library library;
        library.threads = {{.folder = QUrl::fromLocalFile(data.path("site"))}};
        library.current = library.threads[0].id;
        QVERIFY(LibraryWriter(Vault::open(services.keys)).save(library));

        Workspace workspace(services.forWorkspace());
        Lifecycle lifecycle(workspace);
        QQuickWindow window;
        lifecycle.follow(&window);
        // A frame that was drawn before the views have heard of the library shows no chat yet.
        connect(workspace.library(), &LibraryState::opened, &window, &QQuickWindow::frameSwapped);
        QTRY_VERIFY(workspace.pane()->tab());
        QCoreApplication::processEvents();
        QVERIFY(services.web.views.isEmpty());
        window.show();
        QTRY_COMPARE(workspace.pane()->tab()->page()->address(), "morviksite://preview/index.html");
    }

    void quittingKeepsWhatIsHalfWritten()
    {
        const QTemporaryDir data;
        qputenv("XDG_DATA_HOME", data.path().toUtf8());
        TestServices services;
        Library library;
        library.threads = {
            {.folder = QUrl::fromLocalFile(data.path()), .lines = {{.user = true, .text = "Owls?"}, Line()}}};
        library.current = library.threads[0].id;
        QVERIFY(LibraryWriter(Vault::open(services.keys)).save(library));
        {
            Workspace workspace(services.forWorkspace());
            Lifecycle lifecycle(workspace);
            QTRY_VERIFY(workspace.library()->isOpen());
            workspace.composer()->setDraft("And a pic");
            workspace.chats()->startChatIn(QUrl::fromLocalFile(data.path()));
            workspace.composer()->setDraft("Something new");
            workspace.composer()->setAttachments({{.name = "new.txt"}});
            workspace.sideChats()->chatSession()->setDraft("Why?");
            workspace.turn()->begin(library.current, "Thinking");
            QTimer::singleShot(0, qApp, &QCoreApplication::quit);
            QCOMPARE(qApp->exec(), 0);
        }
        Workspace next(services.forWorkspace());
        QVERIFY(resultOf(next.library()->load()));
        QCOMPARE(next.sideChats()->chatSession()->draft(), "Why?");
        next.chats()->startChatIn(QUrl::fromLocalFile(data.path()));
        QCOMPARE(next.composer()->draft(), "Something new");
        QCOMPARE(next.composer()->attachments().size(), 1);
        next.chats()->select(library.current);
        QCOMPARE(next.composer()->draft(), "And a pic");
        QCOMPARE(next.library()->currentChat()->lines.last().text, "Owls?");
        QCOMPARE(next.library()->currentChat()->lines.last().failure, "Brindlark ended before this was finished.");
    }

    void quittingWaitsWhileNothingCanBeSaved()
    {
        const TestFolder data;
        qputenv("XDG_DATA_HOME", data.path("disk").toUtf8());
        TestServices services;
        {
            Workspace workspace(services.forWorkspace());
            Lifecycle lifecycle(workspace);
            QTRY_VERIFY(workspace.library()->isOpen());
            workspace.library()->change().threads = {{.folder = QUrl::fromLocalFile(data.path())}};
            workspace.chats()->select(workspace.library()->content().threads[0].id);
            workspace.composer()->setDraft("And a pic");
            QTimer::singleShot(0, qApp, [&] {
                QVERIFY(QDir(data.path()).rename("disk", "away"));
                workspace.chats()->quit();
                QCOMPARE(workspace.window()->notice(), "Quit again to leave without saving");

                auto *refusal = workspace.chats()->findChild<QTimer *>({}, Qt::FindDirectChildrenOnly);
                refusal->start(0);
                QTRY_VERIFY(!refusal->isActive());
                workspace.window()->notify({});
                workspace.chats()->quit();
                QCOMPARE(workspace.window()->notice(), "Quit again to leave without saving");
                QVERIFY(QDir(data.path()).rename("away", "disk"));
                QTimer::singleShot(0, workspace.chats(), &Chats::quit);
            });
            QCOMPARE(qApp->exec(), 0);
        }
        Workspace next(services.forWorkspace());
        QVERIFY(resultOf(next.library()->load()));
        QCOMPARE(next.composer()->draft(), "And a pic");
    }
};

QTEST_MAIN(LifecycleTest)
#include "LifecycleTest.moc"
