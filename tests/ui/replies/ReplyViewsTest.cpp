/*
 * Shows single reply and prompt views in an otherwise hidden window and checks how they lay out,
 * paint, select, copy and respond to input. The show helpers replace m_view and render a frame,
 * after which positions are given in the view's own coordinates and turned into window coordinates
 * by place(). Several tests compare pictures: a view that has grown, changed its width or been
 * scrolled must look exactly like one made afresh. The rest read the clipboard, the draft or the
 * library after a press or a menu choice.
 */
#include "tests/TestFolder.h"
#include "tests/TestWindow.h"
#include "tests/TestWorkspace.h"
#include "ui/controls/Popups.h"
#include "ui/controls/TextDrawing.h"
#include "workspace/chats/Chats.h"
#include "workspace/replies/ShownPiece.h"

#include <QClipboard>
#include <QSignalSpy>
#include <QTcpServer>

#include <ranges>

using namespace Qt::StringLiterals;

class ReplyViewsTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_ui = std::make_unique<TestWindow>();
        QVERIFY(QTest::qWaitForWindowActive(m_ui->window));
        // The threads are replaced below, so loading must have ended first.
        QTRY_VERIFY(!m_ui->workspace.library()->isLoading());
        // The window would show the same chat, and its composer would take the focus.
        for (QQuickItem *item : m_ui->window->contentItem()->childItems()) {
            // The overlay stays visible because the menus that the tests open are drawn in it.
            if (!item->inherits("QQuickOverlay"))
                item->setVisible(false);
        }
        const ThreadInfo chat{.lines = {m_prompt, m_reply}};
        m_ui->workspace.library()->change().threads = {chat};
        m_ui->workspace.chats()->select(chat.id);
        // An earlier test's copy could otherwise satisfy a check in this one.
        QGuiApplication::clipboard()->clear();
    }
    void cleanup()
    {
        // The view lives in the window and uses its workspace, so it goes first.
        m_view.reset();
        m_ui.reset();
    }

    // The pictures point at a local server, so that an attempt to fetch one shows up as a
    // connection. The same markup is passed through prose, a table head, a code fence, a prompt
    // and a failure reason.
    void markupReadsAsTypedAndFetchesNothing()
    {
        QTcpServer server;
        QVERIFY(server.listen(QHostAddress::LocalHost));
        const QString markup = u"<b>x</b> & y <img src=\"http://127.0.0.1:%1/x\">"_s.arg(server.serverPort());
        const QString picture = u"![a](http://127.0.0.1:%1/x)"_s.arg(server.serverPort());

        showText(markup + picture);
        // HTML stays as typed, while a Markdown picture shrinks to its description, here "a".
        QCOMPARE(m_view->property("text"), markup + 'a');
        showPiece(markup + "|" + picture + "\n-|-");
        showPiece("```<img/src=" + picture + '\n' + markup);
        show("PromptBubble", {{"lineID", m_prompt.id}, {"text", markup + picture}});
        QVERIFY(itemWith("text", markup + picture, m_ui->find("promptBubble")));
        show("InterruptedTurn",
            {{"lineID", m_reply.id}, {"reason", markup}, {"latest", true}, {"referencePath", markup}});
        // Waits the full 200 ms when all is well, since a fetch might start only after the view
        // was shown.
        QVERIFY(!QTest::qWaitFor([&] { return server.hasPendingConnections(); }, 200));
    }

    void eachKindOfLineHasItsPadding()
    {
        // A lone paragraph has 4 of padding, so this leaves the bare height of a line, whatever
        // the font.
        const double line = showText("a")->height() - 4;
        // The heading adds 12 to its line, the list item 6 and the quote 8; the blank line and the
        // rule together take 32.
        QCOMPARE(showText("# a\n\n---\n- b\n> c")->height(), (line + 12) + 11 + 21 + (line + 6) + (line + 8));
        // Two rows with 18 of padding and 1 more for the table; the row of dashes takes no room.
        QCOMPARE(showText("a|b\n-|-\nc|d")->height(), 2 * (line + 18) + 1);
        // Fifteen words wrap once at a width of 400, and the second line comes with 6 of space on
        // top of the usual 4.
        QCOMPARE(showText(QString("word ").repeated(15))->height(), 2 * line + 6 + 4);
    }

    void aSelectionReachesAcrossLinesAndCells()
    {
        showText("One **two**\n\n- three\n  1. four");
        drag({0, 8}, {390, m_view->height() - 8});
        QTest::keySequence(m_ui->window, QKeySequence::Copy);
        // The copy is made of what is seen: no asterisks, a bullet for the dash, and the nested
        // number with its indent.
        QCOMPARE(clipboard(), "One two\n\n• three\n  1. four");
        QTest::mouseDClick(m_ui->window, Qt::LeftButton, {}, place({45, 10}));
        QCOMPARE(m_view->property("selectedText"), "two");
        // A click right after the double click counts as the third and widens the selection from
        // the word to the line.
        QTest::mouseClick(m_ui->window, Qt::LeftButton, {}, place({45, 10}), 1);
        QCOMPARE(m_view->property("selectedText"), "One two");

        // Text that arrives after the selected part must not clear the selection, nor must the
        // right click that opens the menu.
        m_view->setProperty("content", pieceOf("One **two**\n\n- three and more"));
        QCOMPARE(m_view->property("selectedText"), "One two");
        QTest::mouseClick(m_ui->window, Qt::RightButton, {}, place({45, 10}));
        choose("Copy");
        QCOMPARE(clipboard(), "One two");

        showText("a|b\n-|-\nc|d");
        // The drag starts behind "b" and ends behind "c", so it takes only the break between the
        // rows and the "c".
        drag({399, 18}, {200, 55});
        QCOMPARE(m_view->property("selectedText"), "\nc");
        QTest::keySequence(m_ui->window, QKeySequence::SelectAll);
        // Cells are joined by tabs and rows by line breaks, and the row of dashes is left out.
        QCOMPARE(m_view->property("selectedText"), "a\tb\nc\td");
    }

    void aHebrewSentenceBeginsAtTheRight_data()
    {
        QTest::addColumn<QVariant>("content");
        QTest::addColumn<int>("indent");
        const QString sentence = "פתח את index.html בדפדפן";
        QTest::newRow("reply") << pieceOf(sentence) << 0;
        QTest::newRow("list") << pieceOf("- " + sentence) << 20;
        QTest::newRow("quote") << pieceOf("> " + sentence) << 12;
        // The longer English line sets the width, so the Hebrew one must start at that wider right
        // edge and not where its own text would end.
        QTest::newRow("prompt") << QVariant(sentence + "\nAnd in English, where it goes on for longer") << 0;
    }
    void aHebrewSentenceBeginsAtTheRight()
    {
        QFETCH(QVariant, content);
        QFETCH(int, indent);
        showAlone("MessageText", {{"content", content}, {"room", 400}});
        // The first word is sought 12 from the right, beyond any indent. In a list with an indent
        // of 20 that is 32 from the right edge.
        QTest::mouseDClick(m_ui->window, Qt::LeftButton, {}, place({m_view->implicitWidth() - indent - 12, 12}));
        QCOMPARE(m_view->property("selectedText"), u"פתח"_s);
    }

    void anEmojiIsOnePicture_data()
    {
        QTest::addColumn<QString>("emoji");
        QTest::newRow("also a sign of the text font") << "❤️";
        QTest::newRow("keycap") << "1️⃣";
        QTest::newRow("joined, with a selector within") << "🏳️‍🌈";
    }
    void anEmojiIsOnePicture()
    {
        QFETCH(QString, emoji);
        const double one = showText("🦉")->implicitWidth();
        // Each sample is several code points that must be drawn as one sign, so it must be as wide
        // as the single owl.
        QCOMPARE(showText(emoji)->implicitWidth(), one);
        // Width alone would not tell a plain sign of the text font from the emoji; colour does.
        QVERIFY(hasColour(pictureOf(m_view.get())));
    }

    // Qt lays out 4,096 units at once.
    void anEmojiStaysWholeInALongParagraph()
    {
        // The repeated part has 4,094 units and the "x" is the 4,095th, so the two halves of the
        // owl are units 4,096 and 4,097 and a cut after 4,096 would split it.
        showText(u"x "_s.repeated(2'047) + u"x🦉"_s);
        // Puts the end of the paragraph at 100 in the window, so the owl is within the picture.
        m_view->setY(100 - m_view->height());
        QVERIFY(hasColour(m_ui->window->grabWindow()));
    }

    // Looking for a place to wrap would take half a minute in a line of 800 KB.
    void wordsThatCannotPartAreOneEndlessWord()
    {
        // No-break spaces offer no place to wrap, so 8,000 units count as one word. The same
        // length with plain spaces does not.
        QVERIFY(TextDrawing::hasEndlessWord(u"owl\u00a0"_s.repeated(2'000)));
        QVERIFY(!TextDrawing::hasEndlessWord(u"owl "_s.repeated(2'000)));
    }

    void codeKeepsWhatIsJoined_data()
    {
        QTest::addColumn<QString>("text");
        QTest::newRow("emoji") << "🇩🇪👍🏽";
        QTest::newRow("Arabic") << "مرحبا";
    }
    void codeKeepsWhatIsJoined()
    {
        QFETCH(QString, text);
        const QImage plain = pictureOf(showText(text));
        // Equal pictures mean that code neither parts the flag, the skin tone or the Arabic
        // letters nor draws them differently from prose.
        QCOMPARE(pictureOf(showText('`' + text + '`')), plain);
    }

    void onlyWebLinksOpenByClickAndByKeys()
    {
        m_view = m_ui->show("PaintedMessage { room: 400; font: Look.messageFont }",
            {{"content", pieceOf("[first **one**](http://a.org)\n[a file](file:///etc/passwd)\nhttps://b.org")}});
        QSignalSpy opened(m_view.get(), SIGNAL(linkActivated(QUrl)));
        // The points are on the web link, on the empty space beside it and on the file link one
        // line down. Only the first may open something.
        for (const QPointF point : {QPointF(10, 10), QPointF(300, 10), QPointF(10, 33)})
            QTest::mouseClick(m_ui->window, Qt::LeftButton, {}, place(point));
        // A drag that begins and ends on the link selects text and must not count as a click.
        drag({2, 10}, {30, 10});
        QCOMPARE(opened, (QList<QVariantList>{{QUrl("http://a.org")}}));
        // Starts beside the link, so that the address seen at 10 must come from the pointer moving
        // onto it.
        for (const auto &[x, address] : {std::pair(300, ""), {10, "http://a.org"}}) {
            QTest::mouseMove(m_ui->window, place(QPointF(x, 10)));
            QTRY_COMPARE(m_view->property("pointedAddress"), address);
        }

        QTest::keyClick(m_ui->window, Qt::Key_Tab);
        QCOMPARE(m_view->property("selectedText"), "first one");
        // The second Tab passes over the file link and stops at the bare address, which Return
        // then opens.
        QTest::keyClick(m_ui->window, Qt::Key_Tab);
        QTest::keyClick(m_ui->window, Qt::Key_Return);
        QCOMPARE(opened.last().first(), QUrl("https://b.org"));
    }

    void aWideTableScrollsByKeysAndByShiftWithTheWheel()
    {
        showPiece(u"|A long heading"_s.repeated(6) + '\n' + u"|-"_s.repeated(6));
        const auto offset = [this] { return m_ui->find("tableArea")->property("contentX").toInt(); };
        m_ui->window->contentItem()->forceActiveFocus();
        // Tab reaches the table. Left at the start does nothing, then two steps right and one back
        // leave a single step of 40.
        for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Left, Qt::Key_Right, Qt::Key_Right, Qt::Key_Left})
            QTest::keyClick(m_ui->window, key);
        QCOMPARE(offset(), 40);

        const QPointF point = place({100, 10});
        QWheelEvent wheel(point, point, {}, {0, -120}, {}, Qt::ShiftModifier, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(m_ui->window, &wheel);
        // One notch of the wheel with Shift held moves 72 sideways: 40 + 72 = 112.
        QCOMPARE(offset(), 112);
        m_view->setWidth(1000);
        // Once the view is wide enough, the old offset must not leave the table shifted.
        QCOMPARE(offset(), 0);
    }

    // Only what has changed is painted again.
    void aReplyThatHasGrownLooksLikeANewOne_data()
    {
        QTest::addColumn<QString>("message");
        QTest::newRow("prose") << "Owls " + u"hunt **by night** and `sleep` by day, "_s.repeated(12) +
                                      "\n> Quiet\n---\n10. Done\n\nA longer line that makes the last tile";
        QTest::newRow("table") << "|Owl|Place|\n|-|-:|\n|**Barn**|stable|\n||oak|\n|Little owl|" +
                                      u"on the fence "_s.repeated(6);
    }
    void aReplyThatHasGrownLooksLikeANewOne()
    {
        QFETCH(QString, message);
        const QImage whole = pictureOf(showText(message));
        showText("O");
        // Grows in steps of 7. The limit lies 7 past the end so that the last step covers the
        // whole message: with 20 characters the lengths are 5, 12, 19 and 26, and left() stops at
        // the end.
        for (qsizetype length = 5; length < message.size() + 7; length += 7) {
            m_view->setProperty("content", pieceOf(message.left(length)));
            // Paints each stage, because changes that are never drawn in between would not show
            // whether old parts are kept rightly.
            m_ui->window->grabWindow();
        }
        QCOMPARE(pictureOf(m_view.get()), whole);
    }

    void aReplyThatWasResizedLooksLikeANewOne()
    {
        for (const QString message :
            {"Short\n- A line that wraps when there is less room", "a|b|c\n-|:-:|-:\nd|long|e"}) {
            for (const int room : {200, 600}) {
                const QImage fresh =
                    pictureOf(showAlone("MessageText", {{"content", pieceOf(message)}, {"room", room}}));
                // The view starts with a room of 400, so it is made narrower once and wider once.
                // The fresh picture is taken beforehand, as showing another view destroys the one
                // before.
                showText(message)->setProperty("room", room);
                QCOMPARE(pictureOf(m_view.get()), fresh);
            }
        }
    }

    void aTextIsPaintedWhereverItIsScrolledTo()
    {
        showText("The end");
        const QImage end = pictureOf(m_view.get());
        m_view->setProperty("content", pieceOf(u"a\n"_s.repeated(39) + "The end"));
        m_ui->window->grabWindow();
        // Moves the view up until its last line is where "The end" stood alone, so the two
        // pictures can be compared over the same area.
        m_view->setY(end.height() - m_view->height());
        QCOMPARE(m_ui->window->grabWindow().copy(end.rect()), end);
    }

    void codeIsCopiedBareAndInsertedInItsFences()
    {
        composer().setDraft("Fix this:");
        showPiece("````js\nlet a = 1\n````");
        m_ui->press("insertCode");
        // The fence keeps its four backticks and its language, and starts on a new line after the
        // draft. Copying yields the code alone.
        QCOMPARE(composer().draft(), "Fix this:\n````js\nlet a = 1\n````\n");
        m_ui->press("copyCode");
        QCOMPARE(clipboard(), "let a = 1");
        QCOMPARE(m_ui->find("copyCode")->property("title"), "Copied");
        QTRY_COMPARE(m_ui->find("copyCode")->property("title"), "Copy code");
    }

    void aCopyThatTheClipboardHasNotKeptIsNotConfirmed()
    {
        // The fence is left open, and what follows it still counts as code.
        showPiece("```\nlet a = 1");
        // This copy succeeds, so the confirmation it brings must be withdrawn when the next one
        // fails.
        m_ui->press("copyCode");
        QClipboard *board = QGuiApplication::clipboard();
        // Overwrites the clipboard as soon as the button has set it, as another program might. It
        // fires once only, since its own setText() would otherwise call it again without end.
        connect(
            board, &QClipboard::dataChanged, m_view.get(), [board] { board->setText("Another program's"); },
            Qt::SingleShotConnection);
        m_ui->press("copyCode");
        QCOMPARE(m_ui->find("copyCode")->property("title"), "Copy code");
    }

    void aPromptIsCopiedReusedAndEditedInABranch()
    {
        show("PromptBubble", {{"lineID", m_prompt.id}, {"text", QString(m_prompt.text)}});
        const auto openMenu = [this] { QTest::mouseClick(m_ui->window, Qt::RightButton, {}, place({380, 20})); };
        openMenu();
        choose("Copy");
        // With nothing selected the menu copies the prompt as it was typed, asterisks included.
        // With a word selected it copies just that word as shown.
        QCOMPARE(clipboard(), "*Owls*?");
        QCOMPARE(m_ui->find("copyMessage")->property("iconName"), "tick02");
        QTest::mouseDClick(m_ui->window, Qt::LeftButton, {}, place({350, 20}));
        openMenu();
        choose("Copy");
        QCOMPARE(clipboard(), "Owls");
        openMenu();
        choose("Use as draft");
        QCOMPARE(composer().draft(), "*Owls*?");
        openMenu();
        // The draft already equals the prompt, so using it again would change nothing and the row
        // is disabled.
        QVERIFY(!menuRow("Use as draft")->isEnabled());
        choose("Edit in new branch");
        QCOMPARE(m_ui->workspace.library()->currentChat()->title(), "Branch · *Owls*?");

        m_ui->workspace.turn()->begin(m_ui->workspace.library()->content().current, "Working");
        // While a turn runs in the chat, the prompt can't be edited in a branch.
        QVERIFY(!m_ui->find("editInBranch")->isEnabled());
    }

    void aReplyIsCopiedQuotedAndBranchedWithoutItsSteps()
    {
        show("ReplyActions", {{"lineID", m_reply.id}, {"modelRequests", 0}, {"showsResult", true}});
        QVERIFY(m_ui->find("showChanges") && !m_ui->find("showPreview"));
        m_ui->press("copyReply");
        // The step sits between the two sentences. It is left out of the copy, and a blank line
        // takes its place.
        QCOMPARE(clipboard(), "Three.\n\nAll tawny.");

        composer().setDraft("Why");
        m_ui->press("moreActions");
        // A count of zero is still shown as a row.
        QVERIFY(menuRow("0 model requests"));
        choose("Quote in reply");
        // The quote starts on its own line, marks the blank line too, and ends with a blank line
        // where the answer can be typed.
        QCOMPARE(composer().draft(), "Why\n> Three.\n> \n> All tawny.\n\n");
        m_ui->press("moreActions");
        choose("Branch in new chat");
        QCOMPARE(m_ui->workspace.library()->content().threads.size(), 2);
        m_ui->press("moreActions");
        choose("Search in chats");
        QVERIFY(m_ui->workspace.window()->property("searchOpen").toBool());
    }

    void aReplyIsSavedOrTheUserHearsWhyNot()
    {
        const TestFolder folder;
        show("ReplyActions", {{"lineID", m_reply.id}});
        m_ui->press("shareReply");
        choose("Save as file…");
        m_ui->services.dialogs.answer(folder.path() + "/Owls.md");
        QTRY_COMPARE(m_ui->workspace.window()->notice(), "Saved Owls.md");
        QCOMPARE(folder.read("Owls.md"), "Three.\n\nAll tawny.");

        m_ui->press("shareReply");
        choose("Save as file…");
        m_ui->services.dialogs.answer(folder.path() + "/missing/Bats.md");
        // The folder is missing, so writing fails. The message names the file and goes on with a
        // reason, which depends on the system and is not compared.
        QTRY_VERIFY(m_ui->workspace.window()->error().startsWith("Couldn’t save Bats.md: "));
    }

    void theBannerWaitsForThePauseAndMovesItsButtonWhenNarrow()
    {
        show("InterruptedTurn", {{"lineID", m_prompt.id}, {"reason", "DeepSeek is busy. Try again shortly."},
                                    {"latest", true}, {"isPrompt", true}});
        const QQuickItem *button = m_ui->find("resumeTurn"), *reason = m_ui->find("failureReason");
        QCOMPARE(button->property("title"), "Retry");
        // No pause is in force, so the reason given in the present tense is told in the past and
        // the button can be used.
        QCOMPARE(reason->property("text"), "DeepSeek was busy. You can try again now.");
        QVERIFY(button->isEnabled());
        QCOMPARE(button->position(), QPointF(400 - button->width(), 0));

        // A 503 that asks for 60 seconds starts a pause. The banner, already shown, must return to
        // the present tense and disable its button.
        m_ui->workspace.core().pause.recordResponse(503, "60");
        QCOMPARE(reason->property("text"), "DeepSeek is busy. Try again shortly.");
        QVERIFY(!button->isEnabled());
        m_view->setWidth(200);
        // At 200 wide the button no longer fits beside the reason, so it moves to the left edge, 8
        // below the text.
        QCOMPARE(button->position(), QPointF(0, reason->height() + 8));
        m_view->setProperty("latest", false);
        QVERIFY(!button->isVisible());
    }

    void theBannerTakesUpAFailedTurn_data()
    {
        QTest::addColumn<QByteArray>("script");
        QTest::addColumn<QString>("title");
        // A turn that ended before any text is offered again, while one that broke off after
        // "Half" can be continued.
        QTest::newRow("no answer") << QByteArray("[{'exit': 1}]") << "Retry";
        QTest::newRow("half an answer")
            << QByteArray("[{'update': {'sessionUpdate': 'agent_message_chunk', 'content': {'type': 'text', 'text': "
                          "'Half'}}}, {'wait': 100}, {'exit': 1}]")
            << "Continue";
    }
    void theBannerTakesUpAFailedTurn()
    {
        QFETCH(QByteArray, script);
        QFETCH(QString, title);
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent's packages are not fetched.");
        // This test needs a workspace with a scripted agent, so the window from init() makes way
        // for one of its own. The workspace is declared before the window and therefore outlives
        // it.
        m_ui.reset();
        TestWorkspace test;
        WindowOver ui(test.workspace);
        test.send(script);
        QVERIFY(test.answer());
        QTRY_VERIFY(ui.find("resumeTurn"));
        ui.window->grabWindow();
        QCOMPARE(ui.find("resumeTurn")->property("title"), title);
        ui.press("resumeTurn");
        QTRY_VERIFY(test.turn.isRunning());
    }

private:
    // Takes only the first piece, so a message passed here should make a single one; anything
    // after it would not be shown.
    static QVariant pieceOf(const QString &message) { return QVariant::fromValue(ReplyPiece::of(message).first()); }
    static QString clipboard() { return QGuiApplication::clipboard()->text(); }
    Composer &composer() { return *m_ui->workspace.composer(); }

    // Searches depth first and returns the first visible item whose property equals the value, or
    // null. The item passed in is tested too.
    static QQuickItem *itemWith(const char *property, const QString &value, QQuickItem *item)
    {
        if (item->property(property) == value && item->isVisible())
            return item;
        for (QQuickItem *child : item->childItems()) {
            if (QQuickItem *found = itemWith(property, value, child))
                return found;
        }
        return nullptr;
    }

    QQuickItem *showAlone(const QByteArray &type, const QVariantMap &properties)
    {
        // The old view is destroyed before the new one is made, so the two are never in the window
        // together. The frame rendered below completes the layout before sizes are read.
        m_view.reset();
        m_view = m_ui->show(type + "{ width: 400 }", properties);
        m_ui->window->grabWindow();
        return m_view.get();
    }
    void show(const QByteArray &type, QVariantMap properties)
    {
        // The map is taken by value, so adding the workspace does not touch the caller's.
        properties["workspace"] = QVariant::fromValue(&m_ui->workspace);
        showAlone(type, properties);
    }
    void showPiece(const QString &message) { show("ReplyPieceView", {{"piece", pieceOf(message)}}); }
    QQuickItem *showText(const QString &message)
    {
        return showAlone("MessageText", {{"content", pieceOf(message)}, {"room", 400}});
    }

    static bool hasColour(const QImage &picture)
    {
        const auto isColoured = [&](int pixel) {
            // Turns a running number into a position: in a picture 400 wide, pixel 805 is column 5
            // of row 2. A saturation above 100 of 255 leaves out greys and faint tints.
            return picture.pixelColor(pixel % picture.width(), pixel / picture.width()).hsvSaturation() > 100;
        };
        return std::ranges::any_of(std::views::iota(0, picture.width() * picture.height()), isColoured);
    }
    // The bounding rectangle starts at the item's own origin, so this cuts out the right area only
    // while the item stands at the top left of the window.
    QImage pictureOf(QQuickItem *item) { return m_ui->window->grabWindow().copy(item->boundingRect().toRect()); }
    QPoint place(const QPointF &point) { return m_view->mapToScene(point).toPoint(); }
    void drag(const QPointF &from, const QPointF &to)
    {
        QTest::mousePress(m_ui->window, Qt::LeftButton, {}, place(from));
        QTest::mouseMove(m_ui->window, place(to));
        QTest::mouseRelease(m_ui->window, Qt::LeftButton, {}, place(to));
    }

    // Finds a row by its exact title in the topmost popup, or gives null when none is open. The
    // frame is rendered first so that a menu just opened has its rows.
    QQuickItem *menuRow(const QString &title)
    {
        m_ui->window->grabWindow();
        const QObject *menu =
            m_ui->engine.singletonInstance<Popups *>(qmlTypeId("Brindlark.Ui", 1, 0, "Popups"))->top();
        return menu ? itemWith("title", title, menu->property("contentItem").value<QQuickItem *>()) : nullptr;
    }
    void choose(const QString &title)
    {
        const QQuickItem *row = menuRow(title);
        QVERIFY(row);
        QTest::mouseClick(m_ui->window, Qt::LeftButton, {}, row->mapToScene({20, 10}).toPoint());
        // Waits for the menu to go, so that the next one opened can't be mistaken for it.
        QTRY_VERIFY(!menuRow(title));
    }

    const Line m_prompt{.user = true, .text = u"*Owls*?"_s};
    // The offset of 7 counts "Three." and its line break, which puts the step exactly between the
    // two sentences.
    const Line m_reply{.text = u"Three.\nAll tawny."_s, .steps = {{.id = "1", .offset = 7, .title = "Read"}}};
    std::unique_ptr<TestWindow> m_ui;
    // Declared after the window, so it is destroyed before it even without cleanup().
    std::unique_ptr<QQuickItem> m_view;
};

QTEST_MAIN(ReplyViewsTest)
#include "ReplyViewsTest.moc"
