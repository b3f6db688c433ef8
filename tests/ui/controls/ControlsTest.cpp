#include "tests/TestWindow.h"

#include <QAccessible>
#include <QStyleHints>

#include <ranges>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

class ControlsTest : public QObject
{
    Q_OBJECT

private:
    // The picture of a control that stands alone in the window.
    static QImage pictureOf(TestWindow &test, const QByteArray &control)
    {
        const auto paper = test.show("Rectangle { " + control + " }");
        paper->setSize({200, 40});
        return test.window->grabWindow().copy(0, 0, 200, 40);
    }

    static QRect drawnPart(const QImage &picture)
    {
        QRect drawn;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (picture.pixelColor(x, y) != Qt::white)
                    drawn |= QRect(x, y, 1, 1);
        return drawn;
    }

    // Smooth edges differ a little from side to side.
    static bool isAlike(const QImage &one, const QImage &other)
    {
        for (int y = 0; y < one.height(); ++y)
            for (int x = 0; x < one.width(); ++x)
                if (std::abs(qRed(one.pixel(x, y)) - qRed(other.pixel(x, y))) > 24)
                    return false;
        return one.size() == other.size();
    }

    const std::unique_ptr<QPointingDevice> screen{QTest::createTouchDevice()};

    // A finger comes down, stays there for a while and goes up by 100.
    void drag(TestWindow &test, std::chrono::milliseconds rest)
    {
        test.window->grabWindow();
        QTest::touchEvent(test.window, screen.get()).press(0, QPoint(50, 150));
        QTest::qWait(int(rest.count()));
        for (int y = 145; y >= 50; y -= 5) {
            QTest::touchEvent(test.window, screen.get()).move(0, QPoint(50, y));
            test.window->grabWindow();
        }
        QTest::touchEvent(test.window, screen.get()).release(0, QPoint(50, 50));
    }

private slots:

    void anIconHasTheSizeAndTheColourOfItsPlace()
    {
        TestWindow test;
        const QImage picture = pictureOf(test, "Icon { name: 'stop'; size: 32; color: '#0000ff' }");
        const QRect drawn = drawnPart(picture);
        QVERIFY(QRect(0, 0, 32, 32).contains(drawn));
        QVERIFY(drawn.width() > 20);
        QCOMPARE(picture.pixelColor(drawn.center().x(), drawn.top() + 1), QColor(Qt::blue));
    }

    void aBoxHasNoGapsAtAnyScale_data()
    {
        QTest::addColumn<double>("scale");
        for (const double scale : {1.0, 1.25, 1.5, 1.75, 2.0})
            QTest::addRow("%g", scale) << scale;
    }
    void aBoxHasNoGapsAtAnyScale()
    {
        QFETCH(double, scale);
        TestWindow test;
        const QByteArray box = "Box { x: 1; y: 1; width: 17; height: 17; radius: 5; border.color: '#800000ff' }";
        const QImage picture = pictureOf(test, "Item { scale: " + QByteArray::number(scale) + "; " + box + " }");
        const QImage drawn = picture.copy(drawnPart(picture));
        QVERIFY(std::abs(drawn.width() - 17 * scale) < 1);
        QVERIFY(isAlike(drawn, drawn.mirrored(true, false)));
        QVERIFY(isAlike(drawn, drawn.transformed(QTransform().rotate(90))));
        // The line between two corners is as thick everywhere.
        const int middle = drawn.width() / 2, straight = int(5 * scale) + 1;
        for (int x = straight; x < drawn.width() - straight; ++x)
            QCOMPARE(drawn.copy(x, 0, 1, middle), drawn.copy(middle, 0, 1, middle));
    }

    void aBoxIsCutOffWithItsParent()
    {
        TestWindow test;
        const QByteArray boxes = "Box { y: 5; width: 20; height: 10; color: 'red' }"
                                 "Box { y: 20; width: 20; height: 10; color: 'red' }";
        const QImage picture = pictureOf(test, "Item { clip: true; width: 10; height: 10; " + boxes + " }");
        QCOMPARE(drawnPart(picture), QRect(0, 5, 10, 5));
    }

    void theWorkingLabelMoves()
    {
        TestWindow test;
        QList<QImage> pictures;
        for (int i = 0; i < 3; ++i) {
            pictures << pictureOf(test, "WorkingText { title: 'Connecting to DeepSeek' }");
            QTest::qWait(300);
        }
        QVERIFY(!drawnPart(pictures[0]).isEmpty());
        QVERIFY(pictures[0] != pictures[1] || pictures[1] != pictures[2]);
    }

    void aListScrollsByTheWheelWithinItsEndsAndNotByDragging()
    {
        TestWindow test;
        const auto list = test.show(
            "RowList { objectName: 'list'; width: 100; height: 100; model: 10; delegate: Item { height: 20 } }");
        QTest::mousePress(test.window, Qt::LeftButton, {}, {40, 90});
        for (int y = 80; y > 0; y -= 20)
            QTest::mouseMove(test.window, {40, y});
        QTest::mouseRelease(test.window, Qt::LeftButton, {}, {40, 20});
        QCOMPARE(list->property("contentY"), 0);
        test.scroll("list", 5);
        QCOMPARE(list->property("contentY"), 100);
        test.scroll("list", -5);
        QCOMPARE(list->property("contentY"), 0);
    }

    void aFingerScrollsWhatTheMouseSelects_data()
    {
        QTest::addColumn<QByteArray>("view");
        const QByteArray text = "'An owl that hunts by night\\n'.repeat(30)";
        const QByteArray area = "ScrollArea { property real offset: contentY; contentHeight: 600; ";
        QTest::newRow("message") << area + "MessageText { room: 200; content: " + text + " } }";
        QTest::newRow("label") << area + "SelectableText { text: " + text + " } }";
        QTest::newRow("code") << "CodeView { property real offset: origin.y; text: " + text + " }";
    }
    void aFingerScrollsWhatTheMouseSelects()
    {
        QFETCH(QByteArray, view);
        TestWindow test;
        const auto shown = test.show(view);
        shown->setSize({200, 200});
        drag(test, 0ms);
        QCOMPARE(shown->property("offset"), 100);
        QCOMPARE(test.window->activeFocusItem()->property("selectedText"), "");
    }

    void aFingerSelectsAfterARest()
    {
        TestWindow test;
        QTRY_VERIFY(test.find("message")->hasActiveFocus());
        const auto area =
            test.show("ScrollArea { width: 200; height: 200; contentHeight: 600;"
                      "  MessageText { room: 200; content: 'An owl that hunts by night\\n'.repeat(30) } }");
        QGuiApplication::styleHints()->setMousePressAndHoldInterval(100);
        drag(test, 150ms);
        QCOMPARE(area->property("contentY"), 0);
        QVERIFY(test.window->activeFocusItem()->property("selectedText").toString().contains("\nAn owl that hunts"));
    }

    void aFingerScrollsAListAndPressesItsButtons()
    {
        TestWindow test;
        const auto list =
            test.show("RowList { property int pressed: -1; width: 200; height: 200; model: 30;"
                      "  delegate: PushButton { width: 200; height: 20; onClicked: ListView.view.pressed = index } }");
        drag(test, 0ms);
        QCOMPARE(list->property("contentY"), 100);
        QCOMPARE(list->property("pressed"), -1);
        QTest::touchEvent(test.window, screen.get()).press(0, QPoint(50, 150));
        QTest::touchEvent(test.window, screen.get()).release(0, QPoint(50, 150));
        QCOMPARE(list->property("pressed"), 12);
    }

    void tabBringsAButtonIntoSight()
    {
        TestWindow test;
        QVERIFY(QTest::qWaitForWindowActive(test.window));
        const auto area = test.show("ScrollArea { width: 100; height: 100; contentHeight: 400;"
                                    "  LineField { objectName: 'first' } PushButton { y: 300; title: 'Far' } }");
        test.find("first")->forceActiveFocus();
        QTest::keyClick(test.window, Qt::Key_Tab);
        QCOMPARE(area->property("contentY"), 228);
    }

    void aSplitHandleMeasuresFromThePressWhileItMovesAlong()
    {
        TestWindow test;
        const auto handle = test.show(
            "SplitHandle { x: 600; y: 100; height: 100; onResized: distance => x = 600 + distance; onReset: x = 500 }");
        QTest::mousePress(test.window, Qt::LeftButton, {}, {604, 150});
        for (const int x : {620, 660, 584})
            QTest::mouseMove(test.window, {x, 150});
        QTest::mouseRelease(test.window, Qt::LeftButton, {}, {584, 150});
        QCOMPARE(handle->x(), 580);
        QTest::mouseDClick(test.window, Qt::LeftButton, {}, {584, 150});
        QCOMPARE(handle->x(), 500);
    }

    void aTitleThatIsCutOffShowsItsBeginning()
    {
        TestWindow test;
        for (const auto &[name, isAtRight] :
            {std::pair("The owls of the park", false), {"بوم الحديقة الكبيرة", true}}) {
            const auto title = test.show("FadingTitle { width: 60 }", {{"name", name}});
            const QQuickItem *line = title->childItems().first();
            QVERIFY(line->width() > 60);
            QCOMPARE(line->x(), isAtRight ? 60 - line->width() : 0);
        }
    }

    void anEditorDrawsAnEmojiInColour()
    {
        TestWindow test;
        const auto box = test.show("TextBox { plain: true; width: 40 }");
        // The text font has a black one.
        box->setProperty("text", "❤️");
        const QImage picture = test.window->grabWindow().copy(0, 0, 20, 16);
        const auto isRed = [&](int pixel) { return picture.pixelColor(pixel % 20, pixel / 20).hsvSaturation() > 100; };
        QVERIFY(std::ranges::any_of(std::views::iota(0, 20 * 16), isRed));
    }

    void theFirstThatFitsComesBackWhenThereIsRoomAgain()
    {
        TestWindow test;
        const auto chooser = test.show("FirstThatFits { Row { Item { width: 200; height: 20 } }"
                                       "                Item { implicitWidth: 100; implicitHeight: 50 } }");
        for (const auto &[width, height] : {std::pair{200, 20}, {199, 50}, {60, 50}, {300, 20}}) {
            chooser->setWidth(width);
            QTRY_COMPARE(chooser->height(), height);
            QVERIFY(chooser->property("shown").value<QQuickItem *>()->width() <= width);
        }
    }

    void aScreenReaderHearsWhatAButtonIs()
    {
        TestWindow test;
        const auto tab = test.show("BaseButton { title: 'Owls'; Accessible.role: Accessible.PageTab }");
        const auto idle = test.show("BaseButton { enabled: false }");
        const auto heard = [](const auto &item) { return QAccessible::queryAccessibleInterface(&*item); };
        QCOMPARE(heard(tab)->role(), QAccessible::PageTab);
        QCOMPARE(heard(tab)->text(QAccessible::Name), "Owls");
        QCOMPARE(heard(idle)->role(), QAccessible::Button);
        QVERIFY(heard(idle)->state().disabled && !heard(tab)->state().disabled);
        const auto row = test.show("MenuRow { ticked: true }");
        QVERIFY(heard(row)->state().checked && !heard(tab)->state().checked);
    }

    // As at the program's end, for a button that still waits for its deleteLater().
    void theTwoInterfacesOfAButtonCanGoInAnyOrder()
    {
        TestWindow test;
        const auto button = test.show("BaseButton {}");
        const QAccessible::Id ours = QAccessible::uniqueId(QAccessible::queryAccessibleInterface(&*button));
        for (const QAccessible::Id id : {ours - 1, ours}) {
            QCOMPARE(QAccessible::accessibleInterface(id)->object(), &*button);
            QAccessible::deleteAccessibleInterface(id);
        }
    }

    void aLazyItemExistsAndTakesRoomOnlyWhileItIsActive()
    {
        TestWindow test;
        const auto lazy = test.show("Lazy { width: 80; sourceComponent: Item { implicitHeight: parent.width / 2 } }");
        const QPointer made = lazy->property("item").value<QQuickItem *>();
        lazy->setWidth(60);
        QCOMPARE(made->size(), QSizeF(60, 30));
        QCOMPARE(lazy->height(), 30);
        lazy->setProperty("active", false);
        QCOMPARE(lazy->height(), 0);
        QTRY_VERIFY(!made);
    }
};

QTEST_MAIN(ControlsTest)
#include "ControlsTest.moc"
