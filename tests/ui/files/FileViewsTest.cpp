#include "tests/RealFiles.h"
#include "tests/WindowOver.h"
#include "tests/workspace/tabs/PaneDesk.h"
#include "ui/code/CodeText.h"
#include "workspace/files/Files.h"

#include <QSignalSpy>

class FileReader : public PaneDesk, public WindowOver
{
public:
    FileReader() : WindowOver(workspace)
    {
        window->resize(1500, 800);
        window->requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(window));
    }

    void showFiles()
    {
        pane.newTab();
        QVERIFY(paneSlidesIn());
        press("filesTile");
    }
    void open(const QString &path, const QByteArray &content)
    {
        pane.openDocument(project.write(path, content));
        QVERIFY(paneSlidesIn());
        awaitText();
    }
    void awaitText()
    {
        QTRY_VERIFY_WITH_TIMEOUT(text() && text()->length() > 0, 30'000);
        window->grabWindow();
    }
    void change(const QString &path, const QByteArray &content)
    {
        project.write(path, content);
        workspace.project()->touchFiles();
        QTRY_COMPARE(text()->text(), content);
        window->grabWindow();
    }
    void switchTo(const QString &form)
    {
        press("formatSwitch");
        QTRY_COMPARE(valueOf("formatSwitch", "title"), form);
        window->grabWindow();
    }

    CodeText *text() { return qobject_cast<CodeText *>(find("fileText")); }
    QVariant valueOf(const QString &name, const char *property)
    {
        return find(name) ? find(name)->property(property) : QVariant();
    }
    QStringList entries()
    {
        QStringList names;
        if (auto *listing = find("projectFiles") ? find("projectFiles")->findChild<FolderListing *>() : nullptr) {
            for (const FolderRow &row : listing->rows()->records())
                names.append(row.name);
        }
        return names;
    }
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(window, key, modifiers); }
};

static QByteArray numberedLines(int count)
{
    QByteArray text;
    for (int line = 1; line <= count; ++line)
        text += "line " + QByteArray::number(line) + '\n';
    return text;
}

class FileViewsTest : public QObject
{
    Q_OBJECT

private slots:
    void walksThroughFoldersThatFollowTheDisk()
    {
        FileReader test;
        for (const char *path : {"b10.txt", "b9.txt", ".env", "Zeta/.hidden", "alpha/deep/er/a.ts"})
            test.project.write(path);
        test.showFiles();
        const WebTab *tab = test.pane.tab();
        QTRY_COMPARE(test.entries(), QStringList({"alpha", "Zeta", "b9.txt", "b10.txt"}));
        QVERIFY(!test.find("parentFolder")->isEnabled());

        for (const char *name : {"entry alpha", "entry deep", "entry er", "entry a.ts", "enclosingFolder", "crumb 1"})
            test.press(name);
        QCOMPARE(tab->pane(), (TabPane{TabPane::directory, test.project.path("alpha")}));
        test.press("parentFolder");
        QCOMPARE(tab->pane(), TabPane{TabPane::files});

        test.press("entry Zeta");
        QTRY_VERIFY(test.find("noVisibleFiles"));
        test.project.write("Zeta/pressed.txt");
        test.press("refreshFiles");
        QTRY_COMPARE(test.entries(), QStringList{"pressed.txt"});
        test.project.write("Zeta/saved.txt");
        test.workspace.project()->touchFiles();
        QTRY_VERIFY(test.find("entry saved.txt"));
        QVERIFY(!test.find("noVisibleFiles"));

        QTest::mouseClick(test.window, Qt::RightButton, {}, test.find("entry saved.txt")->mapToScene({9, 9}).toPoint());
        test.press("openInNewTab");
        QTRY_COMPARE(test.strip(), "Zeta [saved.txt]");
    }

    void aDoubleClickOpensOneFolder()
    {
        FileReader test;
        test.project.write("outer/inner/owl.txt");
        test.showFiles();
        for (const char *row : {"entry outer", "entry inner"}) {
            QTRY_VERIFY(test.find(row));
            test.window->grabWindow();
            QTest::mouseClick(test.window, Qt::LeftButton, {}, test.find(row)->mapToScene({9, 9}).toPoint());
            // QTest lets that time pass after each click.
            QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
        }
        QCOMPARE(test.strip(), "[outer]");
    }

    void theKeysAloneLeadFromTheListingIntoAText()
    {
        FileReader test;
        test.project.write("src/barn.txt");
        test.project.write("src/owl.txt");
        test.showFiles();
        QTRY_VERIFY(test.find("entry src"));
        test.key(Qt::Key_Tab);
        QVERIFY(test.find("entry src")->hasActiveFocus());
        test.key(Qt::Key_Return);
        QTRY_VERIFY(test.find("entry owl.txt"));
        for (const char *row : {"entry barn.txt", "entry owl.txt", "entry owl.txt"}) {
            test.key(Qt::Key_Down);
            QVERIFY(test.find(row)->hasActiveFocus());
        }
        test.key(Qt::Key_Return);
        test.awaitText();
        QVERIFY(test.text()->hasActiveFocus());
    }

    void backLightsAndCentresTheRowThatWasLeft()
    {
        FileReader test;
        for (int file = 0; file < 200; ++file)
            test.project.write(QString("%1.txt").arg(file));
        test.showFiles();
        test.pane.tab()->visit(TabPane::document, test.project.path("120.txt"));
        test.press("paneBack");
        QTRY_COMPARE(test.valueOf("entry 120.txt", "isLit"), true);
        QCOMPARE(test.valueOf("entry 121.txt", "isLit"), false);
        const QQuickItem *list = test.find("folderRows");
        QVERIFY(std::abs(test.find("entry 120.txt")->mapToItem(list, {0, 16}).y() - list->height() / 2) < 12);
    }

    void thePlaceStaysWhileTheFileChangesAndTheSelectionWhileItsTextDoes()
    {
        FileReader test;
        test.open("log.txt", numberedLines(999));
        QCOMPARE(test.text()->style()->gutterWidth, 40);
        test.scroll("fileText", 30);
        const QPointF origin = test.text()->origin();
        QVERIFY(origin.y() > 1000);
        test.text()->select(7, 13);

        test.change("log.txt", numberedLines(1000));
        QCOMPARE(test.text()->style()->gutterWidth, 48);
        QCOMPARE(test.text()->origin(), origin);
        QCOMPARE(test.text()->selectedText(), "line 2");

        test.change("log.txt", "x" + numberedLines(1000));
        QCOMPARE(test.text()->origin(), origin);
        QCOMPARE(test.text()->selectionEnd(), 0);
    }

    void eachFormKeepsItsPlaceSelectionAndWrapping()
    {
        FileReader test;
        const auto state = [&] {
            return std::tuple(test.text()->origin(), test.text()->selectedText(), test.text()->property("wrapped"));
        };
        test.open("jquery.min.js", RealFiles::read(RealFiles::jquery));
        QCOMPARE(test.valueOf("formatSwitch", "title"), "Formatted");
        test.scroll("fileText", 40);
        test.text()->select(5'000, 5'020);
        const auto formatted = state();

        test.switchTo("Original");
        test.press("wrapLines");
        test.text()->setOrigin({3'000, 0});
        test.text()->select(4, 10);
        const auto original = state();
        QVERIFY(original == std::tuple(QPointF(3'000, 0), "jQuery", false));

        test.switchTo("Formatted");
        QVERIFY(state() == formatted);
        test.switchTo("Original");
        QVERIFY(state() == original);

        test.press("enclosingFolder");
        test.press("paneBack");
        test.awaitText();
        QVERIFY(state() == original);
        test.press("askAboutFile");
        QCOMPARE(test.composer.attachments().value(0).text, "Project file: jquery.min.js\nSelected text:\njQuery");
    }

    void thePlaceHoldsAtAnotherWidth()
    {
        FileReader test;
        test.open("long.txt", numberedLines(500).replace('\n', QByteArray(300, '.') + '\n'));
        test.text()->setRowOrigin({0, 250});
        test.press("enclosingFolder");
        test.window->resize(1200, 800);
        test.press("paneBack");
        test.awaitText();
        QCOMPARE(test.text()->rowOrigin(), QPointF(0, 250));
    }

    void findGoesRoundTheHitsInAnyCase()
    {
        FileReader test;
        const QByteArray content = "Owl\n" + numberedLines(500) + "an owl\n" + numberedLines(500) + "last OWL";
        test.open("owls.txt", content);
        const auto hit = [&] {
            return test.valueOf("findStatus", "text").toString() + ' ' + test.text()->selectedText();
        };
        test.press("message");
        test.key(Qt::Key_F, Qt::ControlModifier);
        test.type("owl");
        QTRY_COMPARE(hit(), "1 of 3 Owl");
        test.key(Qt::Key_Return, Qt::ShiftModifier);
        QCOMPARE(hit(), "3 of 3 OWL");
        QCOMPARE(test.text()->origin().y(), test.text()->contentSize().height() - test.text()->height());
        test.key(Qt::Key_Return);
        QCOMPARE(hit(), "1 of 3 Owl");
        test.press("findNext");
        QCOMPARE(hit(), "2 of 3 owl");

        test.change("owls.txt", content + " owl");
        QTRY_COMPARE(hit(), "2 of 4 owl");
        test.text()->select(0, 0);
        QCOMPARE(hit(), "4 matches ");
        test.type("s");
        QTRY_COMPARE(test.valueOf("findStatus", "text"), "0 of 0");
        test.key(Qt::Key_Return);
        test.key(Qt::Key_Escape);
        QVERIFY(!test.find("findBar") && test.text()->hasActiveFocus());
    }

    void aFailureOffersToTryAgain()
    {
        FileReader test;
        test.open("owl.txt", "tawny");
        test.project.write("owl.txt", QByteArray(1, '\0'));
        test.workspace.project()->touchFiles();
        QTRY_COMPARE(test.valueOf("documentFailure", "text"), "Text preview unavailable for this file.");
        QVERIFY(!test.text() && !test.find("askAboutFile")->isEnabled());
        test.project.write("owl.txt", "barn");
        test.press("readAgain");
        QTRY_VERIFY(test.text());
        QCOMPARE(test.text()->text(), "barn");
    }

    void aLongPathGivesWayToTheNameAndAMenu()
    {
        FileReader test;
        test.open(QString(200, 'f') + "/owl.txt", "tawny");
        QVERIFY(!test.find("wideHeader")->isEnabled());
        test.press("fileActions");
        test.press("askFromMenu");
        QTRY_COMPARE(test.composer.attachments().size(), 1);
        test.press("documentName");
        QTRY_VERIFY(test.find("entry owl.txt"));
        QVERIFY(!test.find("pathBar")->isEnabled());
    }
};

QTEST_MAIN(FileViewsTest)
#include "FileViewsTest.moc"
