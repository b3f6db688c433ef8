#include "tests/engine/attachments/ScriptedReader.h"
#include "tests/TestWorkspace.h"
#include "tests/WindowOver.h"
#include "workspace/attachments/Attachments.h"
#include "workspace/chats/Chats.h"
#include "workspace/tabs/RightPane.h"

#include <QClipboard>
#include <QMimeData>
#include <QQmlComponent>

using namespace std::chrono_literals;

class AttachmentViewsTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<TestWorkspace> test;
    std::unique_ptr<ScriptedReader> reader;
    std::unique_ptr<WindowOver> ui;

    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(ui->window, key, modifiers); }
    QString textOf(const QString &name) { return ui->find(name) ? ui->find(name)->property("text").toString() : ""; }
    const QList<Source> &attachments() { return test->composer.attachments(); }

    QRectF placeOf(const QString &name)
    {
        ui->window->grabWindow();
        const QQuickItem *item = ui->find(name);
        return item ? item->mapRectToScene(item->boundingRect()) : QRectF();
    }

    void rightClick(const QString &name)
    {
        QTest::mouseClick(ui->window, Qt::RightButton, {}, placeOf(name).center().toPoint());
    }

    static void copy(const QMap<QString, QByteArray> &formats)
    {
        auto *content = new QMimeData;
        for (const auto &[type, bytes] : formats.asKeyValueRange())
            content->setData(type, bytes);
        QGuiApplication::clipboard()->setMimeData(content);
    }

    void openChat(const QList<Line> &lines)
    {
        const ThreadInfo chat{.folder = test->workspace.project()->folder(), .lines = lines};
        test->library.change().threads.append(chat);
        test->workspace.chats()->select(chat.id);
    }

    std::unique_ptr<QQuickItem> showSourceList()
    {
        return ui->show(
            "SourceList { x: 600; y: 60; width: 300 }", {{"workspace", QVariant::fromValue(&test->workspace)}});
    }

private slots:
    void init()
    {
        test = std::make_unique<TestWorkspace>();
        reader = std::make_unique<ScriptedReader>();
        test->workspace.attachments()->imports()->timeLimit = 5min;
        test->library.loadSoon();
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
        QTRY_VERIFY(test->library.isOpen() && ui->find("message")->hasActiveFocus());
    }

    void cleanup()
    {
        ui.reset();
        test.reset();
        reader.reset();
    }

    void pastesFilesBeforeAPictureBeforeText()
    {
        const QByteArray file = QUrl::fromLocalFile(test->project.write("a.txt")).toEncoded();
        const QByteArray picture = reader->picture("await never");
        copy({{"text/uri-list", file}, {"image/png", picture}, {"text/plain", "words"}});
        key(Qt::Key_V, Qt::ControlModifier);
        copy({{"text/uri-list", "https://a.org"}, {"image/tiff", picture}});
        rightClick("message");
        key(Qt::Key_P);
        key(Qt::Key_Return);
        QTRY_VERIFY(ui->find("message")->hasActiveFocus());
        copy({{"text/plain", "words"}});
        key(Qt::Key_V, Qt::ControlModifier);

        QCOMPARE(attachments().size(), 2);
        QCOMPARE(attachments()[0].name, "a.txt");
        QVERIFY(attachments()[1].name.startsWith("Screenshot "));
        QCOMPARE(test->composer.draft(), "words");
    }

    void takesDroppedFilesAsACopy()
    {
        const QPoint point = placeOf("message").center().toPoint();
        const auto drop = [&](const QList<QUrl> &urls) {
            QMimeData content;
            content.setUrls(urls);
            const Qt::DropActions actions = Qt::MoveAction | Qt::CopyAction;
            QDragEnterEvent enter(point, actions, &content, Qt::LeftButton, Qt::ShiftModifier);
            QCoreApplication::sendEvent(ui->window, &enter);
            // The source goes by the answer to the last move.
            QDragMoveEvent move(point, actions, &content, Qt::LeftButton, Qt::ShiftModifier);
            QCoreApplication::sendEvent(ui->window, &move);
            [&] {
                QCOMPARE(move.dropAction(), Qt::CopyAction);
                QTRY_VERIFY(ui->find("dropHint"));
            }();
            QDropEvent event(point, actions, &content, Qt::LeftButton, Qt::ShiftModifier);
            QCoreApplication::sendEvent(ui->window, &event);
            [&] { QTRY_VERIFY(!ui->find("dropHint")); }();
            return event.isAccepted() ? event.dropAction() : Qt::IgnoreAction;
        };
        QCOMPARE(drop({QUrl("https://a.org")}), Qt::IgnoreAction);
        QCOMPARE(
            drop({QUrl("https://a.org"), QUrl::fromLocalFile(test->project.write("a #1%20.txt"))}), Qt::CopyAction);
        QTRY_COMPARE(attachments().value(0).text, "x");
        QCOMPARE(attachments().size(), 1);
    }

    void takesDroppedTextWhereItIsLetGo()
    {
        test->composer.setDraft("Two owls");
        QRectF caret;
        QMetaObject::invokeMethod(
            ui->find("message"), "positionToRectangle", Q_RETURN_ARG(QRectF, caret), Q_ARG(int, 4));
        const QPointF point = ui->find("message")->mapToScene(caret.center());
        QMimeData content;
        content.setText("barn ");
        const Qt::DropActions actions = Qt::MoveAction | Qt::CopyAction;
        QDragEnterEvent enter(point.toPoint(), actions, &content, Qt::LeftButton, Qt::ShiftModifier);
        QCoreApplication::sendEvent(ui->window, &enter);
        // The other program removes the text there if the answer to the last move is that it moves.
        QDragMoveEvent move(point.toPoint(), actions, &content, Qt::LeftButton, Qt::ShiftModifier);
        QCoreApplication::sendEvent(ui->window, &move);
        QCOMPARE(move.dropAction(), Qt::CopyAction);
        QDropEvent event(point, actions, &content, Qt::LeftButton, Qt::ShiftModifier);
        QCoreApplication::sendEvent(ui->window, &event);
        QCOMPARE(test->composer.draft(), "Two barn owls");
        QCOMPARE(event.dropAction(), Qt::CopyAction);
    }

    // The web engine starts such a drag for a page, which can name any file.
    void takesNothingThatIsDraggedFromItsOwnWindow()
    {
        QQmlComponent page(qmlEngine(ui->find("message")));
        page.setData("import QtQuick; Item { property bool isDragged; Drag.active: isDragged; "
                     "Drag.keys: ['text/uri-list'] }",
            {});
        const std::unique_ptr<QObject> dragged(page.create());
        auto *item = qobject_cast<QQuickItem *>(dragged.get());
        item->setParentItem(ui->window->contentItem());
        item->setPosition(placeOf("message").center());
        item->setProperty("isDragged", true);
        QTest::qWait(100);
        QVERIFY(!ui->find("dropHint"));
    }

    void aChipFollowsItsReading()
    {
        test->workspace.attachments()->imports()->pasteImage(reader->picture("await a; thumbnail; await b; echo Hoot"));
        const QString name = attachments().first().name;
        QTRY_COMPARE(placeOf("chip " + name).size(), QSizeF(120, 120));
        QVERIFY(!ui->find("chip " + name)->isEnabled() && ui->find("remove " + name));
        reader->release("a");
        QTRY_COMPARE(ui->window->grabWindow().pixelColor(placeOf("chip " + name).center().toPoint()), QColor(Qt::red));
        QVERIFY(ui->find("chip " + name)->isEnabled() && ui->find("remove " + name));
        reader->release("b");
        QTRY_VERIFY(!ui->find("remove " + name));

        QTest::mouseMove(ui->window, placeOf("chip " + name).center().toPoint());
        ui->press("remove " + name);
        QVERIFY(attachments().isEmpty());
        QVERIFY(!ui->find("attachmentStrip"));
    }

    void keepsTheNewestChipInSight()
    {
        // Each becomes wider while it comes in.
        for (int number = 1; number <= 6; ++number) {
            const QString path = test->project.write(QString(60, 'a') + QString::number(number));
            test->workspace.attachments()->imports()->addFiles({QUrl::fromLocalFile(path)});
        }
        QTRY_VERIFY(!test->composer.preparingSources());
        const auto roomAfterLast = [&] {
            return placeOf("attachmentStrip").right() - placeOf("chip " + attachments().last().name).right();
        };
        QTRY_COMPARE(roomAfterLast(), 5);
        QTRY_COMPARE(
            placeOf("chip " + attachments()[5].name).left() - placeOf("chip " + attachments()[4].name).right(), 8);
        rightClick("chip " + attachments().last().name);
        ui->press("removeAttachment");
        QCOMPARE(attachments().size(), 5);
        QTRY_COMPARE(roomAfterLast(), 5);

        ui->scroll("attachmentStrip", -20);
        QCOMPARE(placeOf("chip " + attachments().first().name).left() - placeOf("attachmentStrip").left(), 5);
    }

    void reviewsWhatWillBeSent()
    {
        test->workspace.attachments()->imports()->pasteImage(reader->picture("await never"));
        test->composer.attach({.name = "shot", .text = "Hoot", .thumbnail = ScriptedReader::thumbnail});
        test->composer.attach(
            {.name = "h1", .text = "<b>", .thumbnail = "no", .element = Source::Element{"a.html", "h1"}});
        ui->press("chip h1");
        QCOMPARE(textOf("reviewCounter"), "2 of 2");
        QCOMPARE(textOf("reviewText"), "<b>");
        QCOMPARE(textOf("reviewNote"), "Selected element · a.html");
        QVERIFY(!ui->find("nextAttachment")->isEnabled() && !ui->find("choose Image"));

        ui->press("reviewText");
        key(Qt::Key_Left);
        QVERIFY(ui->find("reviewPicture") && !ui->find("reviewText"));
        ui->press("choose Extracted text");
        key(Qt::Key_Right);
        key(Qt::Key_Left);
        key(Qt::Key_Left);
        QCOMPARE(textOf("reviewText"), "Hoot");

        ui->press("reviewRemove");
        QCOMPARE(attachments().size(), 2);
        QCOMPARE(attachments().last().name, "h1");
        QTRY_VERIFY(!ui->find("reviewTitle") && ui->find("message")->hasActiveFocus());
    }

    void aSentMessageKeepsItsChips()
    {
        openChat({{.user = true, .text = "Look", .sources = {{.name = "a.txt", .text = "Hoot"}}}});
        QTRY_VERIFY(ui->find("chip a.txt"));
        QTest::mouseMove(ui->window, placeOf("chip a.txt").center().toPoint());
        QVERIFY(!ui->find("remove a.txt"));
        ui->engine.collectGarbage();
        ui->press("chip a.txt");
        QCOMPARE(textOf("reviewText"), "Hoot");
        QVERIFY(!ui->find("reviewRemove") && !ui->find("reviewCounter"));
        key(Qt::Key_Escape);
        QTRY_VERIFY(!ui->find("reviewText"));
    }

    void listsTheFirstSources()
    {
        const auto list = showSourceList();
        QVERIFY(!ui->find("viewAllSources"));
        ui->press("attachFirstSource");
        QTRY_VERIFY(test->services.dialogs.isOpen());
        test->services.dialogs.answer({});

        const Source picked{.name = "h1", .element = Source::Element{"a.html", "main > h1"}};
        openChat({{.text = "https://a.org https://b.org https://c.org", .sources = {picked}}});
        QTRY_VERIFY(ui->find("source https://b.org") && !ui->find("source https://c.org"));
        rightClick("source h1");
        ui->press("copySource");
        QCOMPARE(QGuiApplication::clipboard()->text(), "main > h1");
        ui->press("source https://a.org");
        QCOMPARE(test->workspace.pane()->tabs().all().size(), 1);
    }

    void opensALinkOfTheSearchAfterItHasGone()
    {
        openChat({{.text = "https://a.org", .sources = {{.name = "Café", .text = "Open"}}}});
        const auto list = showSourceList();
        ui->press("viewAllSources");
        ui->type("cafe");
        QTRY_VERIFY(ui->find("match Café") && !ui->find("match https://a.org"));
        key(Qt::Key_Return);
        QCOMPARE(textOf("reviewText"), "Open");
        key(Qt::Key_Escape);
        QTRY_VERIFY(ui->find("searchField")->hasActiveFocus());
        ui->type("s");
        QTRY_VERIFY(ui->find("noMatches"));
        key(Qt::Key_Return);
        key(Qt::Key_Escape);
        QTRY_VERIFY(!ui->find("searchField"));
        QVERIFY(!test->workspace.pane()->isShown());

        ui->press("viewAllSources");
        connect(
            test->workspace.pane(), &RightPane::shownChanged, list.get(), [&] { QVERIFY(!ui->find("searchField")); });
        key(Qt::Key_Up);
        key(Qt::Key_Return);
        QTRY_VERIFY(test->workspace.pane()->isShown());
    }
};

QTEST_MAIN(AttachmentViewsTest)
#include "AttachmentViewsTest.moc"
