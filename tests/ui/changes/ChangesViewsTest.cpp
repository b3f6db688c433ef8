#include "tests/TestRepository.h"
#include "tests/WindowOver.h"
#include "tests/workspace/tabs/PaneDesk.h"
#include "ui/code/CodeText.h"
#include "workspace/changes/ChangesTabState.h"
#include "workspace/changes/InspectorState.h"

#include <QClipboard>
#include <QSignalSpy>

using namespace Qt::StringLiterals;

class ChangesViewsTest : public QObject
{
    Q_OBJECT

private:
    /// The project is a repository on the branch "work", where guide.md was committed. src/long.js has two edits.
    struct Desk : PaneDesk, WindowOver
    {
        Desk() : WindowOver(workspace) {}

        void makeRepository()
        {
            sh("mkdir src; seq 60 > src/long.js; git init -q; git add .; git commit -qm First; git tag v1;"
               "git switch -qc work; echo Read > guide.md; git add .; git commit -qm Guide;"
               "sed -i '10s/$/ ten/; 50s/$/ fifty/' src/long.js");
        }
        QByteArray sh(const QString &script) { return m_shell.sh(u"cd '%1'; "_s.arg(project.path()) + script); }

        QVariant property(const QString &item, const char *name)
        {
            const QQuickItem *found = find(item);
            return found ? found->property(name) : QVariant();
        }
        QString totals(const QString &item)
        {
            return u"+%1 -%2"_s.arg(property(item, "plus").toInt()).arg(property(item, "minus").toInt());
        }
        CodeText *patch() { return qobject_cast<CodeText *>(find("patch")); }
        QString patchText() { return property("patch", "text").toString(); }
        ChangesTabState *state() { return find("changesTab")->findChild<ChangesTabState *>(); }
        TabReview *review() { return pane.tab()->review(); }

    private:
        TestRepository m_shell;
    };

    GitHome m_home;
    std::unique_ptr<Desk> m_desk;

    void openTab()
    {
        m_desk->pane.openChangesTab();
        QTRY_VERIFY(m_desk->find("changesTab") && m_desk->state()->isLoaded());
        QVERIFY(m_desk->paneSlidesIn());
    }

    void reload()
    {
        QSignalSpy reloaded(m_desk->state(), &LiveSummary::reloaded);
        m_desk->press("refreshChanges");
        QTRY_VERIFY(!reloaded.isEmpty());
    }

    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(m_desk->window, key, modifiers); }

private slots:
    void init()
    {
        m_desk = std::make_unique<Desk>();
        QVERIFY(QTest::qWaitForWindowActive(m_desk->window));
    }
    void cleanup() { m_desk.reset(); }

    void theSidePaneLeadsToTheFileAgainstTheWorkingTree()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        desk.press("toggleChanges");
        QTRY_COMPARE(desk.totals("paneTotals"), "+2 -2");
        QTRY_COMPARE(desk.property("inspector", "width"), 308);
        QVERIFY(desk.find("attachFirstSource"));
        const qreal folded = desk.find("changesPane")->height();
        desk.press("changedFiles");
        QTRY_VERIFY(desk.find("paneFile src/long.js") && desk.find("changesPane")->height() >= folded + 38);
        QVERIFY(!desk.find("paneFile guide.md"));
        desk.press("paneFile src/long.js");
        QTRY_VERIFY(desk.patchText().contains("50 fifty"));
        QCOMPARE(desk.property("comparison", "title"), "Working tree");
        QVERIFY(!desk.find("changesPane"));

        // Beside the right pane it floats, until Escape or a click beside it.
        desk.press("toggleChanges");
        QTRY_VERIFY(desk.find("changesPane"));
        key(Qt::Key_Escape);
        QVERIFY(!desk.pane.changesOpen());
        key(Qt::Key_I, Qt::ControlModifier | Qt::AltModifier);
        QTRY_VERIFY(desk.find("changesPane"));
        desk.press("chat");
        QVERIFY(!desk.pane.changesOpen());
    }

    void theTabComparesAgainstMainOrWhatIsChosen()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        openTab();
        QCOMPARE(desk.totals("totals"), "+3 -2");
        QCOMPARE(desk.property("branchPill", "to"), "main");
        QTRY_COMPARE(desk.patchText(), "Read");

        desk.press("comparison");
        desk.press("workingTree");
        QTRY_COMPARE(desk.totals("totals"), "+2 -2");
        QCOMPARE(desk.review()->selection(), "src/long.js");
        QVERIFY(!desk.find("changeTree"));
        desk.press("comparison");
        desk.press("choose v1");
        QTRY_COMPARE(desk.property("branchPill", "to"), "v1");

        QTRY_VERIFY(desk.patch());
        for (const auto &[entry, ending] : {std::pair("copyBranch", "work"), {"copyPaths", "guide.md\nsrc/long.js"},
                 {"copyDiff", "\n+50 fifty\n 51\n 52\n 53\n"}}) {
            desk.press("gitMenu");
            desk.press(entry);
            QTRY_VERIFY2(QGuiApplication::clipboard()->text().endsWith(ending), entry);
        }
    }

    void theTreeFiltersFoldsAndFollowsTheSelection()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        desk.project.write("src/deep/new.js");
        openTab();
        desk.press("folder src/deep");
        desk.press("folder src");
        QTRY_VERIFY(!desk.find("file src/long.js"));
        desk.press("nextFile");
        QTRY_VERIFY(desk.property("file src/deep/new.js", "isSelected").toBool());

        desk.press("allFiles");
        desk.press("fileFilter");
        desk.type("LONG");
        QTRY_COMPARE(desk.property("treeRows", "count"), 2);
        QCOMPARE(desk.review()->selection(), "src/deep/new.js");
        key(Qt::Key_Return);
        QCOMPARE(desk.review()->selection(), "src/long.js");
        QCOMPARE(desk.property("previousFile", "enabled"), false);

        desk.press("toggleTree");
        QCOMPARE(desk.property("matchCount", "text"), "1 of 3");
        desk.press("jumpToFile");
        desk.press("clearFromMenu");
        QTRY_VERIFY(!desk.find("matchCount"));
        desk.press("jumpToFile");
        desk.press("choose guide.md");
        QTRY_COMPARE(desk.patchText(), "Read");
    }

    void theTreeOpensOnTheSelectedFile()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        desk.sh("touch $(seq 81)");
        desk.pane.showChanges("src/long.js");
        const auto isInSight = [&desk] {
            const QQuickItem *row = desk.find("file src/long.js");
            return row && row->mapToScene({0, row->height()}).y() <= desk.window->height();
        };
        QTRY_VERIFY(isInSight());
        QCOMPARE(desk.property("largeChange", "text"), "Showing the first 80 new files");
        desk.state()->toggleTree();
        desk.state()->toggleTree();
        QTRY_VERIFY(isInSight());
    }

    void aNarrowTabShowsTheTreeOrTheFile()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        openTab();
        QQuickItem *tab = desk.find("changesTab");
        tab->parentItem()->setWidth(640);
        QVERIFY(desk.find("changeTree") && desk.find("jumpToFile"));
        tab->parentItem()->setWidth(639);
        QVERIFY(!desk.find("changeTree"));
        desk.press("toggleTree");
        QVERIFY(desk.find("changeTree") && !desk.find("jumpToFile"));
        desk.press("file src/long.js");
        QTRY_VERIFY(desk.patchText().contains("ten") && !desk.find("changeTree"));
    }

    // In the composer the next Return would send the draft.
    void theFocusStaysInTheTabWhenItsControlGoes_data()
    {
        QTest::addColumn<QString>("control");
        QTest::addColumn<int>("width");
        QTest::newRow("next, to the last file") << "nextFile" << 800;
        QTest::newRow("clearing the filter") << "clearFilter" << 800;
        QTest::newRow("the filter of a narrow tab") << "fileFilter" << 500;
        QTest::newRow("a file of a narrow tab") << "file src/long.js" << 500;
    }
    void theFocusStaysInTheTabWhenItsControlGoes()
    {
        QFETCH(QString, control);
        QFETCH(int, width);
        Desk &desk = *m_desk;
        desk.makeRepository();
        openTab();
        QQuickItem *tab = desk.find("changesTab");
        tab->parentItem()->setWidth(width);
        desk.review()->setCompactTree(true);
        desk.review()->setQuery(".");
        QTRY_VERIFY(desk.find(control));
        const QPointer<QQuickItem> pressed = desk.find(control);
        pressed->forceActiveFocus(Qt::TabFocusReason);
        key(Qt::Key_Return);
        reload();
        QVERIFY(!pressed || !pressed->hasActiveFocus());
        QVERIFY(tab->hasActiveFocus());
    }

    void backReturnsToTheRowFromWhichTheFileWasOpened()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        desk.pane.showChanges("src/long.js");
        QTRY_VERIFY(desk.patch());
        // A fold, three unchanged lines and the removed one stand before it.
        emit desk.patch()->labelPressed(5);
        WebTab *tab = desk.pane.tab();
        QCOMPARE(tab->path(), desk.project.path("src/long.js"));
        QCOMPARE(tab->shownFiles().pendingLine->number, 10);
        QCOMPARE(tab->shownFiles().pendingLine->fingerprint, fingerprintOf(u"10 ten"));

        tab->travel(true);
        QTRY_COMPARE(desk.property("patch", "markedRow"), 5);
        desk.sh("echo 61 >> src/long.js");
        tab->reloadContent();
        QTRY_VERIFY(desk.patchText().endsWith("61"));
        QCOMPARE(desk.property("patch", "markedRow"), -1);
        desk.pane.closeTab(tab);
        QTRY_VERIFY(!desk.find("rightPane"));
    }

    void aReloadThatFindsTheSameMovesNothing()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        openTab();
        desk.press("file src/long.js");
        QTRY_VERIFY(desk.property("fold", "enabled").toBool());
        desk.press("fold");
        const QPointer<CodeText> patch = desk.patch();
        patch->select(0, 3);
        QSignalSpy changed(patch, &CodeText::textChanged);
        reload();
        // The file is read after the list, and so is the file of the next reload.
        reload();
        QVERIFY(patch && changed.isEmpty());
        QCOMPARE(patch->selectedText(), "1\n2");
    }

    void aFailureOfGitShowsInBothViews()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        openTab();
        desk.sh("echo damaged > .git/index");
        desk.press("file src/long.js");
        QTRY_VERIFY(desk.property("gitFailure", "text").toString().contains("index"));
        reload();
        QVERIFY(desk.find("gitFailure") && !desk.find("jumpToFile"));
        desk.press("toggleChanges");
        QTRY_COMPARE(desk.property("paneStatus", "text"), "Git failed");

        desk.sh("rm .git/index; git reset -q");
        reload();
        QTRY_VERIFY(desk.patchText().contains("ten"));
    }

    void withoutGitTheSavedEditsShowWhileTheyHold()
    {
        Desk &desk = *m_desk;
        desk.press("toggleChanges");
        QTRY_COMPARE(desk.property("paneStatus", "text"), "No Git history");

        desk.project.write("a.txt", "new\n");
        ThreadInfo *chat = desk.library.changeChat(desk.owls);
        chat->rememberEdit(SavedEdit::of("a.txt", "@@ -1 +1 @@\n-old\n+new", "new\n"), "a.txt");
        chat->lines = {{.savedFiles = {"elsewhere.txt"}, .previousProject = true}, {.savedFiles = {"a.txt"}}};
        desk.project.write("elsewhere.txt");
        desk.workspace.project()->touchFiles();
        QTRY_COMPARE(desk.totals("paneTotals"), "+1 -1");

        desk.project.write("a.txt", "by hand\n");
        desk.workspace.project()->touchFiles();
        QTRY_COMPARE(desk.property("paneStatus", "text"), "1 file");
        QCOMPARE(desk.find("changesPane")->findChild<InspectorState *>()->title(), "Preview files");
    }

    void filesThatGitHadToReadAreReadOnce()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        desk.sh("git config filter.slow.clean 'sleep 1; cat'; echo 'guide.md filter=slow' > .git/info/attributes;"
                "touch -d '1 hour ago' guide.md");
        const QString read = "git diff-files --name-only";
        QCOMPARE(desk.sh(read), "guide.md\nsrc/long.js");
        desk.press("toggleChanges");
        QTRY_COMPARE(desk.sh(read), "src/long.js");
    }

    // A filter of the user's own holds git up, until the test lets it go on.
    void aRefreshLetsGitFinishAndAnotherProjectEndsIt()
    {
        Desk &desk = *m_desk;
        desk.makeRepository();
        desk.sh("git config filter.slow.clean 'touch ~/held; while [ -e ~/hold ]; do sleep 0.02; done; cat';"
                "echo '*.js filter=slow' > .git/info/attributes; touch ~/hold");
        desk.press("toggleChanges");
        QTRY_VERIFY(QFile::exists(m_home.path("held")));
        auto *state = desk.find("changesPane")->findChild<InspectorState *>();
        QSignalSpy reloaded(state, &LiveSummary::reloaded);
        QSignalSpy refreshed(desk.workspace.changes(), &Changes::outdated);
        desk.workspace.project()->touchFiles();
        QTRY_VERIFY(!refreshed.isEmpty());
        QFile::remove(m_home.path("hold"));
        QTRY_VERIFY(reloaded.size() >= 2);

        desk.sh("rm -f ~/held; touch ~/hold");
        desk.workspace.project()->touchFiles();
        QTRY_VERIFY(QFile::exists(m_home.path("held")));
        const TestFolder other;
        const QUuid chat = QUuid::createUuid();
        desk.library.change().threads.append({.id = chat, .folder = QUrl::fromLocalFile(other.path())});
        desk.chats.select(chat, false);
        QVERIFY(!state->isLoaded());
        QTRY_COMPARE(desk.property("paneStatus", "text"), "No Git history");
        QFile::remove(m_home.path("hold"));
    }

    void aHiddenViewRunsNoGit_data()
    {
        QTest::addColumn<bool>("closesWindow");
        QTest::newRow("under the automations") << false;
        QTest::newRow("in a closed window") << true;
    }
    void aHiddenViewRunsNoGit()
    {
        QFETCH(bool, closesWindow);
        Desk &desk = *m_desk;
        desk.makeRepository();
        openTab();
        const QPointer state = desk.state();
        QSignalSpy reloaded(state, &LiveSummary::reloaded);
        if (closesWindow)
            desk.window->close();
        else
            desk.workspace.window()->showAutomations(true);
        QVERIFY(!state || state->property("active") == QVariant(false));
        desk.project.write("new.txt");
        desk.workspace.project()->touchFiles();
        QVERIFY(!reloaded.wait(700));
        desk.window->show();
        desk.workspace.window()->showAutomations(false);
        QTRY_VERIFY(desk.find("file new.txt"));
    }
};

QTEST_MAIN(ChangesViewsTest)
#include "ChangesViewsTest.moc"
