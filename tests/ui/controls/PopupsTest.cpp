#include "tests/TestWindow.h"

#include <QClipboard>

using namespace Qt::StringLiterals;

// A field that has the focus, and a button for each kind of popup. `log` collects what was chosen.
static const QByteArray scene = R"(
Rectangle {
    id: scene
    property string log
    property bool asking
    property bool destructive
    width: 900; height: 600
    Keys.onEscapePressed: log += "escape "
    Column {
        x: 20; y: 20; spacing: 8
        LineField { id: first; objectName: "first"; text: "some words"; Component.onCompleted: forceActiveFocus() }
        LineField { id: second; objectName: "second" }
        PushButton { objectName: "button"; title: "A & b"; onClicked: scene.log += "button " }
        PushButton { objectName: "ask"; title: "Ask"; onClicked: scene.asking = true }
        CutLabel { objectName: "cut"; width: 80; text: "/a/path/that/is/much/too/long/for/its/label" }
        Rectangle { objectName: "tipped"; width: 80; height: 30; Tip { text: "outer" }
            Glyph { objectName: "glyph"; title: "<b>inner</b>"; iconName: "pin" } }
    }
    PushButton {
        objectName: "menu"; title: "Menu"
        x: Window.width - width; y: Window.height - height
        onClicked: area.openBelow(this)
        MenuArea {
            id: area
            PopupMenu {
                MenuNote { title: "Note" }
                MenuRow { objectName: "one"; title: "One"; onTriggered: scene.log += "one " }
                MenuRow { title: "Hidden"; visible: false; onTriggered: scene.log += "hidden " }
                MenuRow { objectName: "off"; title: "Off"; enabled: false; onTriggered: scene.log += "off " }
                MenuGroup { MenuRow { title: "Two"; onTriggered: scene.log += "two " } }
                SubMenu { objectName: "more"; title: "More"
                    MenuRow { objectName: "deep"; title: "Deep"; onTriggered: scene.log += "deep " } }
                MenuRow { objectName: "toSecond"; title: "Second"; onTriggered: second.forceActiveFocus() }
                MenuRow { objectName: "toAlert"; title: "Ask"; onTriggered: scene.asking = true }
            }
        }
    }
    Lazy {
        active: scene.asking
        sourceComponent: Alert {
            visible: true
            title: "Sure?"; confirmTitle: "Yes"; destructive: scene.destructive
            fieldName: scene.destructive ? "" : "Name"; fieldText: "old"
            canConfirm: fieldText !== ""
            onConfirmed: scene.log += "yes:" + fieldText + " "
            onClosed: scene.asking = false
        }
    }
})";

class PopupsTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<TestWindow> test;
    std::unique_ptr<QQuickItem> view;

    QString log() const { return view->property("log").toString().trimmed(); }
    QString focused() const { return test->window->activeFocusItem()->objectName(); }
    bool isPopupOpen() const { return test->isPopupOpen(); }
    QRectF placeOf(const QString &name) { return test->find(name)->mapRectToScene(test->find(name)->boundingRect()); }
    void hover(const QString &name) { QTest::mouseMove(test->window, placeOf(name).center().toPoint()); }
    void type(const QList<Qt::Key> &keys)
    {
        for (Qt::Key key : keys)
            QTest::keyClick(test->window, key);
    }

private slots:
    void init()
    {
        test = std::make_unique<TestWindow>();
        QVERIFY(QTest::qWaitForWindowActive(test->window));
        view = test->show(scene);
        test->find("first")->forceActiveFocus();
    }
    void cleanup()
    {
        view.reset();
        test.reset();
    }

    void aClickLeavesTheFocusAndKeysReachTheButton()
    {
        test->press("button");
        QCOMPARE(focused(), "first");
        type({Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Space, Qt::Key_Return});
        QCOMPARE(log(), "button button button");
    }

    void aMenuIsUsedByKeys_data()
    {
        QTest::addColumn<QList<Qt::Key>>("keys");
        QTest::addColumn<QString>("chosen");
        const Qt::Key down = Qt::Key_Down, enter = Qt::Key_Return, right = Qt::Key_Right, escape = Qt::Key_Escape;
        QTest::newRow("past hidden and disabled rows") << QList{down, down, enter} << "two";
        QTest::newRow("around the end") << QList{Qt::Key_Up, down, Qt::Key_Space} << "one";
        QTest::newRow("by a letter") << QList{Qt::Key_T, enter} << "two";
        QTest::newRow("into a submenu") << QList{Qt::Key_M, right, enter} << "deep";
        QTest::newRow("and out again") << QList{Qt::Key_M, right, Qt::Key_Left, Qt::Key_Up, enter} << "two";
        QTest::newRow("Escape closes one at a time") << QList{Qt::Key_M, right, escape, escape} << "";
    }
    void aMenuIsUsedByKeys()
    {
        QFETCH(QList<Qt::Key>, keys);
        QFETCH(QString, chosen);
        test->press("menu");
        QVERIFY(isPopupOpen());
        type(keys);
        QCOMPARE(log(), chosen);
        QVERIFY(!isPopupOpen());
        QCOMPARE(focused(), "first");
    }

    void aMenuStaysInsideTheWindowAndKeepsClicksFromWhatIsBelow()
    {
        test->press("menu");
        const QRectF window(QPointF(), test->window->size());
        QVERIFY(window.contains(placeOf("one")));
        QVERIFY(placeOf("toAlert").bottom() < placeOf("menu").top());
        test->press("off");
        hover("more");
        QTRY_VERIFY(test->find("deep"));
        QVERIFY(window.contains(placeOf("deep")));
        QVERIFY(!placeOf("deep").intersects(placeOf("more")));
        test->press("button");
        QVERIFY(!isPopupOpen());
        QCOMPARE(log(), "");
    }

    void escapeClosesAMenuUnderTheRestingPointer()
    {
        test->press("menu");
        hover("more");
        QTRY_VERIFY(test->find("deep"));
        type({Qt::Key_Escape});
        QTest::qWait(300);
        QVERIFY(!test->find("deep") && isPopupOpen());
        type({Qt::Key_Escape});
        QVERIFY(!isPopupOpen());
    }

    void aLongMenuMakesOnlyTheRowsInSight()
    {
        view = test->show(R"(
            Item {
                id: scene
                property string log
                PushButton {
                    objectName: "menu"; title: "Menu"; x: 200; y: 100
                    onClicked: menu.open()
                    PopupMenu {
                        id: menu
                        MenuRow { objectName: "fixed"; title: "Fixed" }
                        MenuList {
                            titles: Array.from({length: 5000}, (_, i) => i === 3000 ? "Zebra" : "row " + i)
                            disabledIndex: 3001
                            onChosen: index => scene.log += index
                        }
                    }
                }
            })");
        test->press("menu");
        QVERIFY(placeOf("fixed").top() > placeOf("menu").bottom());
        QVERIFY(test->find("choose row 0") && !test->find("choose row 200"));
        type({Qt::Key_End});
        QCOMPARE(focused(), "choose row 4999");
        QVERIFY(QRectF(QPointF(), test->window->size()).contains(placeOf("choose row 4999")));
        type({Qt::Key_Down});
        QCOMPARE(focused(), "fixed");
        type({Qt::Key_Z, Qt::Key_Down});
        QCOMPARE(focused(), "choose row 3002");

        // The row's item now shows another title, which Return must not choose.
        test->scroll("choose row 3002", -40);
        QVERIFY(!test->find("choose row 3002"));
        QVERIFY(!focused().startsWith("choose") || test->find(focused())->property("hovered").toBool());
        type({Qt::Key_Z, Qt::Key_Up, Qt::Key_Return});
        QCOMPARE(log(), "2999");
    }

    void theFocusStaysWithWhatHasAskedForIt()
    {
        test->press("menu");
        test->press("toSecond");
        QVERIFY(!isPopupOpen());
        QCOMPARE(focused(), "second");
    }

    void anAlertFromAMenuGivesTheFocusToWhatHadItBeforeBoth()
    {
        test->press("menu");
        test->press("toAlert");
        QCOMPARE(focused(), "alertField");
        type({Qt::Key_Backspace, Qt::Key_Return});
        QVERIFY(isPopupOpen());
        type({Qt::Key_N, Qt::Key_Return});
        QCOMPARE(log(), "yes:n");
        QTRY_VERIFY(!isPopupOpen());
        QCOMPARE(focused(), "first");
    }

    void returnDoesNotDestroy()
    {
        view->setProperty("destructive", true);
        test->press("ask");
        type({Qt::Key_Return});
        QVERIFY(isPopupOpen());
        type({Qt::Key_Escape});
        QTRY_VERIFY(!isPopupOpen());
        QCOMPARE(log(), "");
    }

    void aSheetThatIsTakenAwayCountsAsClosed()
    {
        test->press("ask");
        QVERIFY(isPopupOpen());
        view->setProperty("asking", false);
        QTRY_VERIFY(!isPopupOpen());
        QCOMPARE(focused(), "first");
    }

    void aRightClickCopiesTheSelection()
    {
        QTest::keyClick(test->window, Qt::Key_A, Qt::ControlModifier);
        QTest::mouseClick(test->window, Qt::RightButton, {}, placeOf("first").center().toPoint());
        type({Qt::Key_Down, Qt::Key_Down, Qt::Key_Return});
        QCOMPARE(QGuiApplication::clipboard()->text(), "some words");
    }

    void aCutLabelIsCopiedWhole()
    {
        test->press("cut");
        QVERIFY(test->window->activeFocusItem()->property("text").toString().contains(u'…'));
        QTest::keyClick(test->window, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(test->window, Qt::Key_C, Qt::ControlModifier);
        QCOMPARE(QGuiApplication::clipboard()->text(), "/a/path/that/is/much/too/long/for/its/label");
    }

    void theInnermostTipShowsUntilTheUserActs()
    {
        hover("glyph");
        QVERIFY(!test->find("tooltip"));
        QTRY_VERIFY(test->find("tooltip"));
        QCOMPARE(test->find("tooltip")->property("text"), "<b>inner</b>");
        QVERIFY(!isPopupOpen());
        type({Qt::Key_X});
        QTRY_VERIFY(!test->find("tooltip"));
    }

    void aTipGoesWhenItIsNoLongerTrue()
    {
        QQuickItem *glyph = test->find("glyph");
        const QVariant title = glyph->property("title");
        const QList<std::function<void()>> changes{
            [&] { glyph->setProperty("title", "Other"); }, [&] { glyph->setEnabled(false); }};
        for (const std::function<void()> &change : changes) {
            QTest::mouseMove(test->window, {1, 1});
            hover("glyph");
            QTRY_VERIFY(test->find("tooltip"));
            change();
            QTRY_VERIFY(!test->find("tooltip"));
        }
        glyph->setEnabled(true);
        glyph->setProperty("title", title);
    }

    void aTipInArabicLiesInItsBubble()
    {
        QQuickItem *glyph = test->find("glyph");
        const QVariant title = glyph->property("title");
        glyph->setProperty("title", QString("مرحبا بالعالم"));
        QTest::mouseMove(test->window, {1, 1});
        hover("glyph");
        QTRY_VERIFY(test->find("tooltip"));
        const QQuickItem *bubble = test->find("tooltip"), *words = bubble->childItems().last();
        QVERIFY(qAbs(words->x() + words->width() - (bubble->width() - 8)) <= 1);
        glyph->setProperty("title", title);
    }

    void whatSlidesUnderTheRestingPointerShowsNoTip()
    {
        QTest::mouseMove(test->window, {1, 1});
        hover("glyph");
        QTRY_VERIFY(test->find("tooltip"));
        QQuickItem *tipped = test->find("tipped");
        const double place = tipped->y();
        tipped->setY(place + 1000);
        QTRY_VERIFY(!test->find("tooltip"));
        tipped->setY(place);
        QTest::qWait(900);
        QVERIFY(!test->find("tooltip"));
        QTest::mouseMove(test->window, tipped->mapToScene({2, 2}).toPoint());
        QTRY_VERIFY(test->find("tooltip"));
    }
};

QTEST_MAIN(PopupsTest)
#include "PopupsTest.moc"
