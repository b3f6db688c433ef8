#include "tests/TestFolder.h"
#include "tests/TestWindow.h"
#include "ui/code/CodeText.h"

#include <QClipboard>
#include <QSignalSpy>

using namespace Qt::StringLiterals;

// Numbered rows, of which the second is a fold that hides ten.
class FoldedRows : public CodeSource
{
public:
    FoldedRows() { read(QStringList{u"\u2588\u2588\u2588\u2588"_s, {}} + QStringList(50, u"after"_s)); }

    bool isButton(int row) const override { return row == 1; }
    QList<Run> runs(int row, Span) const override { return row == 0 ? QList<Run>{{{2, 4}, Ink::added}} : QList<Run>{}; }

    void unfold()
    {
        QStringList rows = text().split(u'\n');
        rows.insert(2, 10, u"hidden"_s);
        read(rows);
        emit spliced(2, 0, 10);
    }

private:
    void read(const QStringList &rows)
    {
        TextRows text;
        text.setText(rows.join(u'\n'));
        m_content = text.content();
    }
};

class CodeViewTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<TestWindow> m_test;
    std::unique_ptr<QQuickItem> m_shown;

    // Rows are 20 high, and each further line of a row 16.
    CodeText *show(const QByteArray &view, const QVariantMap &properties = {})
    {
        m_shown = m_test->show("import Brindlark.Workspace\n" + view, properties);
        m_shown->setZ(1);
        picture();
        auto *code = qobject_cast<CodeText *>(m_shown.get());
        return code ? code : m_shown->findChild<CodeText *>();
    }

    QImage picture() { return m_test->window->grabWindow(); }

    static QPoint at(CodeText *code, int row, qreal column)
    {
        const CodeStyle &style = *code->style();
        const QPointF point(style.gutterWidth + style.leftPadding + column * style.columnWidth(),
            style.topPadding + (row + 0.5) * style.rowHeight);
        return code->mapToScene(point - code->origin()).toPoint();
    }

    void drag(QPoint from, QPoint to)
    {
        QTest::mousePress(m_test->window, Qt::LeftButton, {}, from);
        for (int step = 1; step <= 4; ++step)
            QTest::mouseMove(m_test->window, from + (to - from) * step / 4);
        QTest::mouseRelease(m_test->window, Qt::LeftButton, {}, to);
    }

    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(m_test->window, key, modifiers); }

    void turnWheel(QPoint point, QPoint angle)
    {
        QWheelEvent event(point, m_test->window->mapToGlobal(point), {}, angle, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(m_test->window, &event);
    }

    static QString numberedLines(int count)
    {
        QStringList lines;
        for (int i = 0; i < count; ++i)
            lines.append(u"line %1"_s.arg(i));
        return lines.join(u'\n');
    }

private slots:
    void init()
    {
        m_test = std::make_unique<TestWindow>();
        QVERIFY(QTest::qWaitForWindowActive(m_test->window));
    }
    void cleanup()
    {
        m_shown.reset();
        m_test.reset();
    }

    void aRowIsAsHighAsItsColumnsNeed_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<int>("lines");
        QTest::newRow("empty") << "" << 1;
        QTest::newRow("exactly full") << "0123456789" << 1;
        QTest::newRow("full before a carriage return") << "0123456789\r" << 1;
        QTest::newRow("one more") << "0123456789a" << 2;
        QTest::newRow("wide") << QString(11, u'\u732b') << 3;
        QTest::newRow("wide, to the edge") << QString(5, u'\u732b') << 1;
        QTest::newRow("wide, never beyond the edge") << u'a' + QString(14, u'\u732b') << 4;
        QTest::newRow("tabs") << "\t\t\ta" << 2;
        QTest::newRow("2 MB") << QString(2'000'000, u'x') << 200'000;
    }
    void aRowIsAsHighAsItsColumnsNeed()
    {
        QFETCH(QString, text);
        QFETCH(int, lines);
        CodeText *code = show("CodeView { wrapped: true; width: 100 }", {{u"text"_s, text}});
        code->setWidth(10.5 * code->style()->columnWidth());
        QCOMPARE(code->height(), 20 + (lines - 1) * 16);
        code->setProperty("wrapped", false);
        QCOMPARE(code->height(), 20);
    }

    void theMouseSelectsAcrossRowsWithoutTheGutter()
    {
        CodeText *code = show("CodeReview { width: 400; height: 200; fileKind: FileKind.Preview }",
            {{u"text"_s, u"first row\r\n\u732b\u732b <b>cat</b>\nthird_row \u0645\u06cc\u200c\u0631\u0648\u0645"_s}});
        drag(at(code, 0, 6), at(code, 1, 4));
        key(Qt::Key_C, Qt::ControlModifier);
        QCOMPARE(QGuiApplication::clipboard()->text(), u"row\r\n\u732b\u732b"_s);

        drag(at(code, 2, 5), at(code, 1, -4));
        QCOMPARE(code->selectedText(), u"\u732b\u732b <b>cat</b>\nthird"_s);
        QTest::mouseDClick(m_test->window, Qt::LeftButton, {}, at(code, 2, 2));
        QTest::mouseClick(m_test->window, Qt::RightButton, {}, at(code, 2, 2));
        key(Qt::Key_Down);
        key(Qt::Key_Return);
        QCOMPARE(QGuiApplication::clipboard()->text(), "third_row");
        QTest::mouseDClick(m_test->window, Qt::LeftButton, {}, at(code, 2, 11));
        QCOMPARE(code->selectedText(), u"\u0645\u06cc\u200c\u0631\u0648\u0645"_s);
        key(Qt::Key_A, Qt::ControlModifier);
        QCOMPARE(code->selectedText(), code->text());
    }

    void aDragLeavesNoStalePicture()
    {
        CodeText *code = show("CodeReview { width: 400; height: 600 }", {{u"text"_s, numberedLines(40)}});
        QTest::mousePress(m_test->window, Qt::LeftButton, {}, at(code, 10, 2));
        for (const int row : {20, 14, 2, 6}) {
            QTest::mouseMove(m_test->window, at(code, row, 4));
            const QImage dragged = picture().copy(0, 0, 380, 600);
            emit code->style()->changed();
            QCOMPARE(picture().copy(0, 0, 380, 600), dragged);
        }
        QTest::mouseRelease(m_test->window, Qt::LeftButton, {}, at(code, 6, 4));
    }

    void scrollingLeavesNoStalePicture()
    {
        CodeText *code = show("CodeReview { width: 400; height: 600; fileKind: ReviewRows.Added }",
            {{u"text"_s, numberedLines(200).replace(u"line 1"_s, u"+line"_s)}});
        for (const int y : {7, 127, 130, 370, 359, 120, 2000, 1999, 0}) {
            code->setOrigin({0, qreal(y)});
            const QImage scrolled = picture().copy(0, 0, 400, 600);
            emit code->style()->changed();
            QCOMPARE(picture().copy(0, 0, 400, 600), scrolled);
        }
    }

    void theKeysSelectAndKeepTheCaretInSight()
    {
        CodeText *code = show("CodeView { width: 300; height: 100 }",
            {{u"text"_s, u"ab\U0001F989cd\n\nlonger row\n"_s + numberedLines(100)}});
        code->forceActiveFocus();
        key(Qt::Key_Right);
        key(Qt::Key_Right);
        key(Qt::Key_Right, Qt::ShiftModifier);
        QCOMPARE(code->selectedText(), u"\U0001F989"_s);
        // The empty row between doesn't lose the column.
        key(Qt::Key_Down, Qt::ShiftModifier);
        key(Qt::Key_Down, Qt::ShiftModifier);
        QCOMPARE(code->selectedText(), u"\U0001F989cd\n\nlong"_s);
        key(Qt::Key_PageDown);
        QCOMPARE(code->origin().y(), 80);
        key(Qt::Key_End, Qt::ControlModifier);
        QCOMPARE(code->origin().y(), 103 * 20 - 100);
        key(Qt::Key_Home, Qt::ShiftModifier);
        QCOMPARE(code->selectedText(), "line 99");
    }

    void theFarEndOfAHugeLineCanBeReached()
    {
        const QString line = u"\u732b\t"_s.repeated(500'000) + u"the end"_s;
        CodeText *code = show("CodeView { width: 300; height: 100; style.rightPadding: 20 }", {{u"text"_s, line}});
        code->showPosition(int(line.size()));
        picture();
        drag(at(code, 0, 2'000'004), at(code, 0, 2'000'007));
        QCOMPARE(code->selectedText(), "end");

        code->setProperty("wrapped", true);
        QCOMPARE(code->origin().x(), 0);
        code->showPosition(int(line.size()));
        QCOMPARE(code->origin().y(), code->contentSize().height() - 100);
    }

    void theBarsShowWheneverThereIsMoreAndScroll()
    {
        CodeText *code = show("CodeView { width: 300; height: 100; text: 'short' }");
        QVERIFY(!m_test->find("verticalBar") && !m_test->find("horizontalBar"));
        code->setText(numberedLines(1000) + QString(200, u'x'));
        QVERIFY(m_test->find("horizontalBar"));
        drag({295, 10}, {295, 150});
        QCOMPARE(code->origin().y(), 1000 * 20 - 100);
        turnWheel({50, 50}, {0, 120});
        QCOMPARE(code->origin().y(), 1000 * 20 - 160);
        QCOMPARE(m_test->find("verticalBar")->property("position").toReal(), code->origin().y() / (1000 * 20));
    }

    void whatIsReadStaysWhenTheWidthChangesOrTheTextGrows()
    {
        const QString text = (QString(100, u'x') + u'\n').repeated(50);
        CodeText *code = show("CodeView { width: 1000; height: 100; wrapped: true }", {{u"text"_s, text}});
        code->showRow(10, CodeText::AtTop);
        code->select(1010, 1015);
        picture();
        code->setWidth(60 * code->style()->columnWidth());
        QCOMPARE(code->origin().y(), 10 * 36);
        code->setText(text + u"more\nrows"_s);
        QCOMPARE(code->origin().y(), 10 * 36);
        QCOMPARE(code->selectionEnd(), 1015);
        code->setText(u"other"_s + text);
        QCOMPARE(code->origin().y(), 0);
        QCOMPARE(code->selectedText(), "");
    }

    void inAListItIsPaintedWhereItIsSeenAndLeavesTheWheelToTheList()
    {
        CodeText *code = show(R"(ScrollArea {
            width: 300; height: 200; contentHeight: code.height
            Rectangle { anchors.fill: code }
            CodeView { id: code; width: 300; text: "\n".repeat(20000) + "\u2588\u2588" + "\n".repeat(20) }
        })");
        turnWheel({50, 50}, {0, -120});
        QVERIFY(m_shown->property("contentY").toReal() > 0);
        m_shown->setProperty("contentY", 20000 * 20 - 100);
        QCOMPARE(picture().pixelColor(at(code, 20000, 0.5)), QColor("#1c1c1c"));
    }

    void aFoldOpensWithoutMovingTheView()
    {
        FoldedRows rows;
        CodeText *code = show("CodeView { width: 300; height: 100; rowButton: BaseButton { objectName: 'fold' } }",
            {{u"source"_s, QVariant::fromValue<CodeSource *>(&rows)}});
        QCOMPARE(picture().pixelColor(at(code, 0, 0.5)), QColor("#1c1c1c"));
        QCOMPARE(picture().pixelColor(at(code, 0, 2.5)), QColor("#107542"));
        const QQuickItem *fold = m_test->find("fold");
        QCOMPARE(fold->mapRectToScene(fold->boundingRect()), QRectF(0, 20, 300, 32));

        code->select(int(rows.content().starts[2]), int(rows.content().starts[3]) - 1);
        rows.unfold();
        QCOMPARE(code->origin().y(), 0);
        QCOMPARE(code->selectedText(), "after");
        code->showRow(30, CodeText::AtTop);
        picture();
        QVERIFY(!m_test->find("fold"));
        const qreal former = code->origin().y();
        rows.unfold();
        QCOMPARE(code->origin().y(), former + 10 * 20);
    }

    void drawsAnEmojiInColourInItsTwoColumns()
    {
        CodeText *code =
            show("CodeView { width: 300; height: 100; text: '\u732b\U0001F7E5  '; style.background: 'white' }");
        const QImage drawn = picture();
        for (const qreal column : {2.7, 3.2})
            QVERIFY(drawn.pixelColor(at(code, 0, column)).saturationF() > 0.5);
        QCOMPARE(drawn.pixelColor(at(code, 0, 4.3)), Qt::white);
    }

    void hasAColourForEachInk()
    {
        const CodeStyle *style = show("CodeView {}")->style();
        const QMetaEnum inks = QMetaEnum::fromType<CodeSource::Ink>();
        for (int i = 0; i < inks.keyCount(); ++i)
            QVERIFY2(style->inks.value(inks.key(i)).value<QColor>().isValid(), inks.key(i));
    }

    void aReviewOpensBeforeTheFirstChange()
    {
        // Its size comes after it is complete, as in a layout.
        m_shown = m_test->show(
            "CodeReview { focusChange: true }", {{u"text"_s, u"@@ -1 +1 @@\n a\n b\n c\n+d\n"_s + numberedLines(99)}});
        m_shown->setSize({400, 84});
        picture();
        QCOMPARE(int(m_shown->findChild<CodeText *>()->origin().y()), 7 + 3 * 26);
    }

    void aFoldOpensToTheLinesOfTheFile()
    {
        const TestFolder folder;
        const QString patch = u"@@ -3,2 +3,2 @@\n-gone\n+three\n@@ -90 +90 @@\n+far"_s;
        CodeText *code = show("ReviewPatch { width: 400; height: 300; path: 'src/a.txt'; opensLines: true }",
            {{u"text"_s, patch}, {u"source"_s, folder.write("src/a.txt", "one\r\ntwo\nthree\n")}});
        QSignalSpy opened(m_shown.get(), SIGNAL(lineOpened(int, double, QString)));
        QCOMPARE(code->text(), "gone\nthree\nfar");
        QTRY_VERIFY(m_test->find("fold")->isEnabled());
        QCOMPARE(m_test->find("fold")->property("title"), "2 unmodified lines");
        m_test->press("fold");
        QCOMPARE(code->text(), "one\r\ntwo\ngone\nthree\nfar");

        // Return goes through all rows. The removed line offers nothing, and the file is too short for the second fold.
        code->forceActiveFocus();
        key(Qt::Key_Home, Qt::ControlModifier);
        for (int row = 1; row <= 5; ++row) {
            key(Qt::Key_Down);
            key(Qt::Key_Return);
        }
        QCOMPARE(opened, (QList<QVariantList>{{0, 1.0, "one"}, {0, 2.0, "two"}, {2, 3.0, "three"}}));
        QCOMPARE(code->text(), "one\r\ntwo\ngone\nthree\nfar");

        m_shown->setProperty("text", patch + "ther");
        QCOMPARE(code->text(), "gone\nthree\nfarther");
    }

    void aPatchIsColouredUpToALineOf4096Bytes()
    {
        const QString comment = u"//"_s + QString(2047, u'\u00e9');
        CodeText *code = show("ReviewPatch { width: 400; height: 100; kind: FileKind.Added; path: 'src/a.JS' }",
            {{u"text"_s, u"+%1\n+%1x"_s.arg(comment)}});
        QCOMPARE(code->source()->runs(0, {0, 10}).value(0).ink, CodeSource::Ink::comment);
        QVERIFY(code->source()->runs(1, {0, 10}).isEmpty());
    }

    void aPatchOpensOnItsRowAndStaysThereWhileItGrows()
    {
        const QString patch = u"@@ -0,0 +1,99 @@\n+"_s + numberedLines(99).replace("\n", "\n+");
        CodeText *code = show("ReviewPatch { width: 400; height: 105; returnRow: 50 }", {{u"text"_s, patch}});
        QCOMPARE(code->property("markedRow"), 49);
        QCOMPARE(code->origin().y(), 47 * 21);
        m_shown->setProperty("text", patch + "\n+more");
        QCOMPARE(code->origin().y(), 47 * 21);
        m_shown->setProperty("path", "other.txt");
        QCOMPARE(code->origin().y(), 0);
    }
};

QTEST_MAIN(CodeViewTest)
#include "CodeViewTest.moc"
