/*
 * Drives the automations page by mouse, keys and direct calls, then compares three things: the
 * rows of the list, the state of the editor and the tasks the library holds. Each test builds its
 * own AutomationsWindow, which loads a library in a test folder, opens one project and shows the
 * page. Tests put tasks in with add(), act through click(), key() or the editor, and read the
 * outcome from listed(), message() and stored(). Some effects reach the screen only after events
 * or a drawn frame, so a check either waits with a QTRY macro or follows a grabbed frame.
 */
#include "engine/library/Vault.h"
#include "tests/resultOf.h"
#include "tests/TestFolder.h"
#include "tests/TestWindow.h"
#include "workspace/chats/Chats.h"
#include "workspace/projects/Projects.h"
#include "workspace/schedule/Schedule.h"

/// The real window with a project open and the automations page shown.
class AutomationsWindow : public TestWindow
{
public:
    TestFolder place;
    QUrl site;
    // These references are bound before the constructor's body runs. That works because the
    // workspace belongs to the base class, which is complete by then.
    Automations &automations = *workspace.schedule()->automations();
    AutomationList &list = *workspace.schedule()->list();
    ScheduleEditorState &editor = *workspace.schedule()->editor();

    AutomationsWindow()
    {
        // Has to come before the load, so that the library is looked for inside the test's folder
        // and not in the data of the user who runs the tests.
        qputenv("XDG_DATA_HOME", place.path("data").toUtf8());
        resultOf(workspace.library()->load());
        // The file is written only to bring its folder into being: projects/site/a gives the
        // project projects/site. The search test relies on both of these folder names.
        site = QUrl::fromLocalFile(QFileInfo(place.write("projects/site/a")).path());
        resultOf(workspace.projects()->opening()->useProject(site));
        window->requestActivate();
        // Keys and active focus need an active window. QVERIFY would merely return from the
        // constructor and let the test go on, so a failure ends the run instead.
        if (!QTest::qWaitForWindowActive(window))
            qFatal("The window is not active.");
        click("sidebarAutomations");
    }

    // Saves a task in the project and returns it as it is held afterwards, so that tests can
    // compare the result with stored(). The folder is overwritten in any case, while the prompt
    // becomes "Look" only if the caller gave none.
    ScheduledTask add(ScheduledTask task)
    {
        task.folder = site;
        if (task.prompt.isEmpty())
            task.prompt = "Look";
        if (!resultOf(automations.saveAutomation(task)))
            qFatal("The task was not saved.");
        // Lets work queued by the save finish, so that callers may read the list straight away.
        QCoreApplication::processEvents();
        return *automations.task(task.id);
    }
    const QList<ScheduledTask> &stored() { return workspace.library()->content().scheduled; }
    // Reads the names from the model behind the list, in its order and after search and filter, so
    // rows that are scrolled out of sight count too.
    QStringList listed()
    {
        QStringList names;
        for (const AutomationRow &row : list.tasks()->records())
            names.append(row.name);
        return names;
    }

    /// After a frame, in which what has just appeared gets its place.
    void click(const QString &name)
    {
        window->grabWindow();
        if (!find(name))
            qFatal("There is no %s.", qPrintable(name));
        press(name);
    }
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(window, key, modifiers); }
    // The item must be on screen, since the result of find() is used directly.
    QString message() { return find("scheduleMessage")->property("text").toString(); }
};

// The texts carry their own UTC offset, so the moment is the same in whichever time zone it is
// read: 08:15+01:00 is 07:15 UTC.
static Date at(const char *time)
{
    return Date::from(QDateTime::fromString(time, Qt::ISODate));
}

class AutomationsViewTest : public QObject
{
    Q_OBJECT

private slots:
    // Labels and typed hours are local time. Berlin gives the +01:00 offsets used below and the
    // night in March on which an hour is skipped.
    void initTestCase() { qputenv("TZ", "Europe/Berlin"); }

    void listsActiveTasksFirstAndNarrowsThem()
    {
        AutomationsWindow test;
        QVERIFY(test.find("No scheduled tasks") && !test.find("clearFilters"));
        const Date soon = Date::now() + 60;
        // Resting is due as early as First and Second but is expected last, because being paused
        // outweighs the time. Later follows those two as it is due 60 after them.
        test.add({.name = "Resting", .nextRun = soon, .paused = true});
        test.add({.name = "Later", .prompt = "Größe", .nextRun = soon + 60, .frequency = ScheduleFrequency::weekly});
        test.add({.name = "First", .nextRun = soon});
        test.add({.name = "Second", .nextRun = soon});
        const QStringList all{"First", "Second", "Later", "Resting"};
        QCOMPARE(test.listed(), all);
        QCOMPARE(test.list.tasks()->records().last().nextRun, "Paused");
        // The search ignores case and outer blanks, and looks beyond the name: " WEEK " finds the
        // weekly task and "GRÖ" the prompt "Größe". An umlaut is not the same as its plain letter,
        // so "gro" finds nothing. Of the folder only the last part counts: "site" matches every
        // task, its parent "projects" none.
        const QList<std::pair<QString, QStringList>> searches{{" WEEK ", {"Later"}}, {"GRÖ", {"Later"}}, {"gro", {}},
            {"site", all}, {"projects", {}}, {"rest", {"Resting"}}};
        for (const auto &[search, names] : searches) {
            test.list.setSearch(search);
            QCOMPARE(test.listed(), names);
        }

        test.click("clearSearch");
        test.click("searchTasks");
        test.type("first");
        QCOMPARE(test.listed(), QStringList{"First"});
        test.click("filterTasks");
        // The search for "first" still holds, and First is not paused, so the two together leave
        // no row. Clearing the filters must undo both, which the full list and the empty field
        // then show.
        test.click("show Paused");
        QTRY_VERIFY(test.find("No matching tasks"));
        test.click("clearFilters");
        QCOMPARE(test.listed(), all);
        QCOMPARE(test.find("searchTasks")->property("text"), "");

        // Leaving the page and coming back starts it afresh: neither the search nor the open
        // editor survives.
        test.list.setSearch("first");
        test.editor.add();
        test.workspace.chats()->goBack();
        test.automations.showAutomations();
        QCOMPARE(test.listed(), all);
        QVERIFY(!test.find("instructions"));
    }

    void aRunInAnotherYearNamesIt()
    {
        AutomationsWindow test;
        test.add({.name = "Far", .nextRun = at("2037-01-31T08:15:00+01:00")});
        // The label has to carry the year, or a run in 2037 would look like one in the current
        // year.
        QVERIFY(test.list.tasks()->records().first().nextRun.contains("2037"));
    }

    void aTaskIsMadeByKeyboard()
    {
        AutomationsWindow test;
        // The new task does not match this search. That it is listed at the end shows that the
        // search does not outlast the making of a task.
        test.list.setSearch("hidden");
        test.click("addAutomation");
        QCOMPARE(test.editor.property("hour"), 9);
        // Without instructions the shortcut for saving must do nothing, just like the disabled
        // button.
        test.key(Qt::Key_Return, Qt::ControlModifier);
        QVERIFY(test.editor.isOpen() && !test.find("commitTask")->isEnabled());
        test.type(" Read  the");
        test.key(Qt::Key_Return);
        test.type("news");
        // The 31st is chosen for the step to a shorter month further down.
        test.editor.setDay(2037, 1, 31);

        test.key(Qt::Key_Tab);
        test.key(Qt::Key_Space);
        test.key(Qt::Key_Down);
        test.key(Qt::Key_Return);
        test.key(Qt::Key_Tab);
        test.key(Qt::Key_Space);
        // Page Down goes from 31 January to 28 February, as there is no 31st; Up goes back a week
        // to the 21st and Right on to the 22nd. Tab then leaves the calendar for the hour.
        for (const Qt::Key key : {Qt::Key_PageDown, Qt::Key_Up, Qt::Key_Right, Qt::Key_Tab})
            test.key(key);
        test.type("15");
        test.key(Qt::Key_Tab);
        test.type("7");
        test.key(Qt::Key_Return);
        // Typing 15 and 7 gives 15:07, shown as 3:07 PM. The label is simplified first so that
        // unusual spaces in it do not matter.
        QCOMPARE(test.editor.timeLabel().simplified().left(15), "Feb 22, 3:07 PM");
        test.key(Qt::Key_Return, Qt::ControlModifier);

        QVERIFY(!test.editor.isOpen());
        // No name was typed, so it comes from the instructions with each run of blanks and line
        // breaks turned into one space. The prompt itself loses only its outer blanks and keeps
        // the double space and the line break.
        QTRY_COMPARE(test.listed(), QStringList{"Read the news"});
        const ScheduledTask task = test.stored().first();
        QCOMPARE(task.prompt, "Read  the\nnews");
        QCOMPARE(task.folder, test.site);
        QCOMPARE(task.frequency, ScheduleFrequency::once);
        QVERIFY(task.nextRun == at("2037-02-22T15:07:00+01:00"));
    }

    void aTimeThatDoesNotExistBecomesTheHourAfter()
    {
        AutomationsWindow test;
        // On 29 March 2037 the clocks in Berlin jump from 2:00 to 3:00. The task is due at 2:30
        // the night before, so moving it by one day asks for a time that is skipped.
        const ScheduledTask task = test.add({.name = "Night", .nextRun = at("2037-03-28T02:30:45+01:00")});
        test.click("task Night");
        test.click("time");
        test.click("day 29");
        QCOMPARE(test.editor.timeLabel().simplified().left(7), "3:30 AM");
        test.click("hour");
        // One step down from 3:30 must not stop at the missing hour 2, so the field shows 1.
        test.key(Qt::Key_Down);
        QCOMPARE(test.find("hour")->property("text"), "1");
        // Closes only the choice of the time. The editor stays open with its changes, the library
        // still has the old task, and the button can save them.
        test.key(Qt::Key_Escape);
        QVERIFY(test.stored().first() == task);
        test.click("commitTask");
        // The 45 seconds of the old time are gone, since the editor sets hours and minutes. At
        // 1:30 winter time still holds, hence +01:00.
        QVERIFY(test.stored().first().nextRun == at("2037-03-29T01:30:00+01:00"));
    }

    void closingTheEditorDropsItsChanges()
    {
        AutomationsWindow test;
        const ScheduledTask task = test.add({.name = "News"});
        test.click("task News");
        // The editor opens with the cursor behind the existing instructions, so the typed text is
        // added to "Look".
        test.type(" again");
        QCOMPARE(test.editor.prompt(), "Look again");
        test.editor.setDay(2020, 1, 1);
        QCOMPARE(test.message(), "Choose a future date and time.");
        QVERIFY(!test.find("commitTask")->isEnabled());
        test.key(Qt::Key_Escape);
        QVERIFY(!test.editor.isOpen());

        test.click("task News");
        QCOMPARE(test.editor.prompt(), "Look");
        // It lies under the dark layer now.
        test.click("addAutomation");
        // The click closes the editor but does not go through to the button, which would have
        // opened a new one.
        QVERIFY(!test.editor.isOpen());
        QVERIFY(test.stored() == QList{task});
    }

    void theTasksStayInSightBehindTheEditor()
    {
        AutomationsWindow test;
        test.add({.name = "Owls", .nextRun = Date::now() + 60});
        test.window->grabWindow();
        // The place of the row is taken after a frame has been drawn, since before that it may not
        // be laid out.
        const QQuickItem *row = test.find("task Owls");
        QVERIFY(row);
        test.editor.add();
        const QRect name(row->mapToScene({55, 0}).toPoint(), QSize(40, 30));
        // Gives the editor and its dark layer time to appear, so that the picture is not taken too
        // early.
        QTest::qWait(200);
        const QImage picture = test.window->grabWindow().copy(name);
        QImage plain = picture;
        // Fills a copy with the colour of the first pixel. If the name were covered completely,
        // the cut-out would have one colour and equal this copy; any difference means that
        // something of the row shows through.
        plain.fill(picture.pixel(0, 0));
        QVERIFY(picture != plain);
    }

    void aDoubleClickOpensTheEditorOnce()
    {
        AutomationsWindow test;
        test.window->grabWindow();
        const QPoint add = test.find("addAutomation")->mapToScene({10, 10}).toPoint();
        // The second press comes where the dark layer may already lie. It must not count as a
        // click beside the editor, which would close it again.
        QTest::mouseDClick(test.window, Qt::LeftButton, {}, add);
        QVERIFY(test.editor.isOpen());
    }

    void theKeysStayInTheEditor()
    {
        AutomationsWindow test;
        test.add({.name = "News"});
        test.click("searchTasks");
        for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab}) {
            // "Create" is disabled, and is passed over.
            test.click("addAutomation");
            // Goes round the controls in both directions. If the focus ever slipped to the page
            // behind, Escape would no longer reach the editor and it would stay open.
            for (int presses = 0; presses < 8; ++presses)
                test.key(key);
            test.key(Qt::Key_Escape);
            QVERIFY(!test.editor.isOpen());
        }
        test.click("task News");
        // Opens the advanced part, puts the focus into its name field and folds the part up again.
        // The field with the focus is gone then, yet the shortcut for saving must still reach the
        // editor.
        for (const char *name : {"advanced", "taskName", "advanced"})
            test.click(name);
        test.key(Qt::Key_Return, Qt::ControlModifier);
        QVERIFY(!test.editor.isOpen());
        // Closing gives the focus back to the field that had it before the editor was first
        // opened.
        QVERIFY(test.find("searchTasks")->hasActiveFocus());
    }

    void aFailedSaveLeavesTheEditorOpen()
    {
        AutomationsWindow test;
        const ScheduledTask task = test.add({.name = "News"});
        const QString folder = Vault::folder();
        // Puts a plain file where the vault's folder was, so nothing can be written below that
        // path and the next save fails.
        QVERIFY(QDir(folder).removeRecursively() && QFile(folder).open(QFile::WriteOnly));
        test.click("addAutomation");
        test.type("Weather");
        test.click("commitTask");
        QCOMPARE(test.message(), "Couldn’t save. Check project access and try again.");
        QVERIFY(test.find("taskProject") && !test.find("taskPaused"));
        // A name made from the instructions must not be left in the editor after the failure, and
        // the new task must not stay in the library's list.
        QCOMPARE(test.editor.name(), "");
        QVERIFY(test.stored() == QList{task});
        QTRY_VERIFY(test.find("error"));
    }

    void offersTheProjectsAndTheTasksOwnFolder()
    {
        AutomationsWindow test;
        const ScheduledTask task = test.add({.name = "News"});
        // Takes the only project away, so the editor has nothing to offer and says why.
        test.workspace.projects()->list()->removeSidebarProject(test.site);
        QCoreApplication::processEvents();
        test.automations.showAutomations();
        test.editor.add();
        QCOMPARE(test.message(), "Open a project before scheduling a task.");
        QVERIFY(test.editor.projectTitles().isEmpty());

        const QUrl blog = QUrl::fromLocalFile(QFileInfo(test.place.write("projects/blog/a")).path());
        resultOf(test.workspace.projects()->opening()->useProject(blog));
        test.automations.showAutomations();
        test.click("task News");
        test.click("advanced");
        // The task's own folder is offered although its project was removed. Without it, opening
        // the task would leave its present folder out of the choice.
        QCOMPARE(test.editor.projectTitles(), (QStringList{blog.toLocalFile(), test.site.toLocalFile()}));
        test.click("taskProject");
        test.click("choose " + blog.toLocalFile());
        test.click("taskPaused");
        test.click("commitTask");
        QVERIFY(test.stored().first().folder == blog && test.stored().first().paused);
    }

    void tabFollowsTheOrderOfALongList()
    {
        AutomationsWindow test;
        QList<ScheduledTask> tasks;
        // Each task is due later than the one before, so the list starts in the order of the
        // numbers.
        for (int number = 0; number < 30; ++number)
            tasks.append(test.add({.name = QString::number(number), .nextRun = Date::now() + 3600 + number}));
        // A row has two stops for Tab, so two presses lead from one row to the next. From the
        // search field they lead to the first row, as one other stop lies between. The frame lets
        // the list place its rows before the focus is read.
        const auto step = [&](Qt::Key key) {
            test.key(key);
            test.key(key);
            test.window->grabWindow();
            return test.window->activeFocusItem()->objectName();
        };
        // Pauses 2 and 5 and then resumes 2, with a frame after each. Rows thus move to the end
        // and back, and 5 stays last. Tab must follow the order seen, not the one in which the
        // rows were made.
        for (const int number : {2, 5, 2}) {
            test.automations.toggleAutomation(tasks[number].id);
            QCoreApplication::processEvents();
            test.window->grabWindow();
        }
        test.click("searchTasks");
        const QStringList names = test.listed();
        for (const QString &name : names)
            QCOMPARE(step(Qt::Key_Tab), "task " + name);
        // The focus is on the last row by now, so the way back starts at the one before it: row 28
        // of 30.
        for (qsizetype row = names.size() - 2; row >= 0; --row)
            QCOMPARE(step(Qt::Key_Backtab), "task " + names[row]);
    }

    void aRowsMenuStaysWithItsTaskWhileOthersMove()
    {
        AutomationsWindow test;
        const ScheduledTask first = test.add({.name = "News"}), second = test.add({.name = "Weather"});
        test.add({.name = "Sport"});
        test.click("actions Weather");
        // Pausing News sends it behind the other two while the menu of Weather is open. The menu
        // must keep to its task and not to the position at which it was opened.
        test.automations.toggleAutomation(first.id);
        QTRY_COMPARE(test.listed(), (QStringList{"Weather", "Sport", "News"}));
        test.click("toggleTask");
        QVERIFY(test.automations.task(second.id)->paused);
    }

    void aRowsMenuPausesAndDeletes()
    {
        AutomationsWindow test;
        test.add({.name = "News"});
        test.add({.name = "Weather"});
        test.click("actions News");
        // The task has not run yet, so there is no chat to open.
        QVERIFY(!test.find("openLatestChat"));
        test.click("toggleTask");
        QTRY_COMPARE(test.listed(), (QStringList{"Weather", "News"}));
        // Cancel comes first. The size check at the start of the second pass proves that it
        // deleted nothing.
        for (const char *answer : {"alertCancel", "alertConfirm"}) {
            QCOMPARE(test.stored().size(), 2);
            test.click("actions Weather");
            test.click("deleteTask");
            test.click(answer);
        }
        QTRY_COMPARE(test.listed(), QStringList{"News"});
    }
};

QTEST_MAIN(AutomationsViewTest)
#include "AutomationsViewTest.moc"
