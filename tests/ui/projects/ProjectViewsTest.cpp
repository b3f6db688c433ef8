/*
 * Checks how a project is searched for, picked, created and cancelled, with real folders in a
 * temporary place and a file dialog that the test answers itself. Projects get in by two ways:
 * know() writes them straight into the library, while addFolder() goes through the sheet as a user
 * would. The tests then compare what the window shows with what the library and the workspace
 * hold. The composer has the focus at the start, so text typed first becomes the message.
 */
#include "tests/resultOf.h"
#include "tests/TestWorkspace.h"
#include "tests/WindowOver.h"
#include "ui/controls/Popups.h"
#include "workspace/chats/Chats.h"
#include "workspace/projects/Projects.h"

#include <QStyleHints>

class ProjectViewsTest : public QObject
{
    Q_OBJECT

private:
    // Not reset in cleanup() but replaced by the next init(), so the folders outlast the workspace
    // that uses them.
    std::unique_ptr<TestFolder> place;
    std::unique_ptr<TestWorkspace> test;
    std::unique_ptr<WindowOver> ui;

    Projects &projects() { return *test->workspace.projects(); }
    bool isSheetOpen() { return test->workspace.window()->creatingProject(); }
    QString project() { return test->workspace.project()->path(); }
    QString textOf(const QString &name) { return ui->find(name)->property("text").toString(); }
    void key(Qt::Key key) { QTest::keyClick(ui->window, key); }

    // Creates missing parents too and accepts a folder that exists, so a test may ask for the same
    // name twice.
    QString folder(const QString &name)
    {
        QDir().mkpath(place->path(name));
        return place->path(name);
    }

    void know(const QStringList &folders)
    {
        for (const QString &name : folders)
            test->library.change().projectFolders.append(QUrl::fromLocalFile(folder(name)));
        // Lets queued updates run, so that a search made right after this sees the new folders.
        QCoreApplication::processEvents();
    }

    // Gives the search results as "name|detail" in the order of the model. Roles are looked up by
    // name, so the numbers behind them don't matter here.
    QStringList listed()
    {
        QAbstractItemModel *results = projects().search()->results();
        QStringList rows;
        for (int row = 0; row < results->rowCount(); ++row) {
            const auto field = [&](const char *name) {
                return results->index(row, 0).data(results->roleNames().key(name)).toString();
            };
            rows.append(field("name") + '|' + field("detail"));
        }
        return rows;
    }

    void addFolder(const QString &path)
    {
        ui->press("addFolder");
        test->services.dialogs.answer(path);
        // Waits until the sheet has taken the folder, since a Return pressed earlier could find it
        // still without one.
        QTRY_COMPARE(projects().newProject()->directory().toLocalFile(), path);
    }

private slots:
    void init()
    {
        place = std::make_unique<TestFolder>();
        test = std::make_unique<TestWorkspace>();
        QVERIFY(resultOf(test->library.load()));
        test->workspace.chats()->open({}, false);
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
        test->composer.requestFocus();
    }

    void cleanup()
    {
        ui.reset();
        test.reset();
    }

    void theSearchReadsNamesAndPaths_data()
    {
        QTest::addColumn<QString>("query");
        QTest::addColumn<QStringList>("rows");
        // The order is that in which the folders were added. Two projects called site are told
        // apart by their parents, a given name is followed by the folder's own name, and owls
        // needs no detail.
        QTest::newRow("blank") << "  " << QStringList{"site|work", "site|home", "Café|menu", "owls|"};
        // Spaces around the query are dropped, and case is ignored for accented letters as well.
        QTest::newRow("given name in capitals") << " CAFÉ " << QStringList{"Café|menu"};
        // The slashes match within the path, so menu is found through its parent although its
        // shown name is Café.
        QTest::newRow("parent folder") << "/work/" << QStringList{"site|work", "Café|menu"};
        QTest::newRow("nothing") << "no bats" << QStringList{};
    }
    void theSearchReadsNamesAndPaths()
    {
        QFETCH(QString, query);
        QFETCH(QStringList, rows);
        test->library.change().projectNames[place->path("work/menu")] = "Café";
        know({"work/site", "home/site", "work/menu", "owls"});
        projects().search()->find(query);
        QCOMPARE(listed(), rows);
    }

    void aProjectIsPickedByKeysAlone()
    {
        know({"work/site", "owls", "home/site"});
        ui->type("Hello");
        ui->find("greetingPicker")->forceActiveFocus(Qt::TabFocusReason);
        key(Qt::Key_Space);
        ui->type("/sitez");
        key(Qt::Key_Return);
        // Nothing matches "/sitez", so Return must leave the picker open. Backspace then makes it
        // "/site", which matches two folders, and Up lands on home/site, the last of them.
        QVERIFY(ui->find("projectQuery"));
        key(Qt::Key_Backspace);
        key(Qt::Key_Up);
        key(Qt::Key_Return);
        QTRY_COMPARE(project(), place->path("home/site"));
        QTRY_VERIFY(ui->find("message")->hasActiveFocus());
        QCOMPARE(textOf("message"), "Hello");
        // Picking a project keeps the message as a draft and starts no chat.
        QVERIFY(!test->library.currentChat());

        ui->press("greetingPicker");
        // The earlier query must not linger: the picker opens blank with all three projects.
        QCOMPARE(textOf("projectQuery"), "");
        QCOMPARE(listed().size(), 3);
        key(Qt::Key_Escape);
        QVERIFY(!ui->find("projectQuery"));
    }

    void theKeysScrollTheListUnderARestingPointer()
    {
        know({"a", "b", "c", "d", "e", "f", "g"});
        ui->press("barPicker");
        // Rendering a frame lays out the rows, so that the position of "choice b" can be mapped
        // for the pointer.
        ui->window->grabWindow();
        QTest::mouseMove(ui->window, ui->find("choice b")->mapToScene({50, 10}).toPoint());
        QTRY_COMPARE(projects().search()->highlighted(), 1);
        for (int i = 0; i < 5; ++i)
            key(Qt::Key_Down);
        // Gives the list time to scroll. Rows that slide under the still pointer must not take the
        // highlight back: from row 1, five steps down end at row 6, which is g.
        QTest::qWait(100);
        QCOMPARE(projects().search()->highlighted(), 6);
        ui->press("choice g");
        QTRY_COMPARE(project(), place->path("g"));

        ui->press("clearProject");
        QCOMPARE(project(), "");
    }

    void aFirstMessageAsksForAProjectAndWaits()
    {
        ui->type("Hello");
        key(Qt::Key_Return);
        QTRY_VERIFY(isSheetOpen());
        // Without a folder the sheet cannot be completed, so Return leaves it open.
        key(Qt::Key_Return);
        QVERIFY(isSheetOpen());

        // The home folder exists and yet is refused as a project; the sheet stays open so that
        // another can be chosen, which also removes the failure.
        addFolder(QDir::homePath());
        key(Qt::Key_Return);
        QTRY_VERIFY(ui->find("projectFailure"));
        QCOMPARE(textOf("projectFailure"), "Choose an existing project folder.");
        QVERIFY(isSheetOpen());

        addFolder(folder("owls"));
        QVERIFY(!ui->find("projectFailure"));
        key(Qt::Key_Return);
        QTRY_VERIFY(!isSheetOpen());
        QCOMPARE(project(), place->path("owls"));
        QTRY_VERIFY(ui->find("message")->hasActiveFocus());
        // The message is not sent when the sheet closes. It waits in the composer for another
        // Return.
        QCOMPARE(textOf("message"), "Hello");
        QCOMPARE(test->workspace.window()->error(), "");
    }

    void aSecondReturnAfterTheSheetSendsNothing()
    {
        QStyleHints *hints = QGuiApplication::styleHints();
        // A failed check returns from the test early, so the guard is what gives the interval back
        // to the platform's default for the tests that follow.
        const auto restore = qScopeGuard([hints] { hints->setMouseDoubleClickInterval(-1); });
        ui->type("Hello");
        key(Qt::Key_Return);
        addFolder(folder("owls"));
        // With a minute as the interval, the next Return surely counts as the second half of a
        // double press, however slow the machine. It must send nothing; once "!" has been typed,
        // Return sends again.
        hints->setMouseDoubleClickInterval(60'000);
        key(Qt::Key_Return);
        QTRY_VERIFY(ui->find("message")->hasActiveFocus());
        key(Qt::Key_Return);
        ui->type("!");
        QCOMPARE(textOf("message"), "Hello!");
        QVERIFY(!test->library.currentChat());
        key(Qt::Key_Return);
        QTRY_VERIFY(test->library.currentChat());
    }

    void theNameFollowsTheFolderUntilOneIsTyped()
    {
        test->workspace.window()->setCreatingProject(true);
        addFolder(folder("owls"));
        QCOMPARE(textOf("projectName"), "owls");
        QVERIFY(QFile::link(folder("bats"), place->path("link")));
        addFolder(place->path("link"));
        // The sheet keeps the path of the link as its directory but takes the name from the folder
        // the link leads to.
        QCOMPARE(textOf("projectName"), "bats");
        addFolder(folder("moths"));
        QCOMPARE(textOf("projectName"), "moths");
        // The text is added to "moths", and from then on the name is the user's: choosing owls
        // changes the folder only.
        ui->type(" at night ");
        addFolder(folder("owls"));
        key(Qt::Key_Return);
        // A second Return must not create the project twice, which the single folder in the
        // library shows. The spaces at the end of the name are gone as well.
        key(Qt::Key_Return);
        QTRY_COMPARE(projects().list()->currentName(), "moths at night");
        QCOMPARE(test->library.content().projectFolders, QList{QUrl::fromLocalFile(place->path("owls"))});
    }

    void aSheetThatOpensAgainWhileItFadesIsEmptyAndTakesTheKeys()
    {
        test->workspace.window()->setCreatingProject(true);
        ui->type("Owls");
        const auto *popups = ui->engine.singletonInstance<Popups *>(qmlTypeId("Brindlark.Ui", 1, 0, "Popups"));
        // Escape has to meet a fully opened sheet, so that it starts a fade which the next opening
        // can interrupt.
        QTRY_VERIFY(popups->top()->property("opened").toBool());
        key(Qt::Key_Escape);
        QCOMPARE(textOf("projectName"), "Owls");
        test->workspace.window()->setCreatingProject(true);
        // Long enough for the old fade to run out, which must neither close the sheet opened again
        // nor take its focus. "Bats" instead of "OwlsBats" shows that the field was emptied.
        QTest::qWait(300);
        ui->type("Bats");
        QVERIFY(isSheetOpen() && ui->isPopupOpen());
        QCOMPARE(textOf("projectName"), "Bats");
    }

    void aCancelledSheetLeavesNothing()
    {
        ui->press("projectOptions");
        ui->press("barNewProject");
        addFolder(folder("owls"));
        // Leaves a second dialog unanswered. Nothing can be created meanwhile, and Escape must end
        // the sheet, the dialog and the picking together.
        ui->press("addFolder");
        QVERIFY(!ui->find("createProject")->isEnabled());
        key(Qt::Key_Escape);
        QVERIFY(!isSheetOpen() && !test->services.dialogs.isOpen() && !test->workspace.project()->picking());
        QCOMPARE(project(), "");
        QTRY_VERIFY(!ui->find("projectName"));

        ui->press("barPicker");
        // With no projects known there is nothing to search and no choice to clear, so neither row
        // appears.
        QVERIFY(!ui->find("projectQuery") && !ui->find("noProject"));
        // The only row has the focus.
        key(Qt::Key_Return);
        // The sheet that opens now must have forgotten both the name and the folder of the
        // cancelled one.
        QCOMPARE(textOf("projectName"), "");
        QVERIFY(!ui->find("removeFolder"));
    }
};

QTEST_MAIN(ProjectViewsTest)
#include "ProjectViewsTest.moc"
