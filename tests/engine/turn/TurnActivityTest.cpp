/*
 * Tests the words in which a turn's work is shown: one heading for all of it, a live title, a
 * summary and a caption with a status for each step. A TurnActivity is written in braces as its
 * steps, a label, the ids that wait for approval, the ids that run and the live title, in that
 * order. Several rows set more of these than needed on purpose, to show which one wins.
 */
#include "engine/turn/TurnActivity.h"

#include <QTest>

using enum Line::Step::Outcome;

// The title serves as the id as well, so a list with "bash" in it refers to the step made by
// step("bash"). Without an outcome the step has none yet.
static Line::Step step(const QString &title, std::optional<Line::Step::Outcome> outcome = {})
{
    return {.id = title, .title = title, .outcome = outcome};
}

class TurnActivityTest : public QObject
{
    Q_OBJECT

private slots:
    void theHeadingSaysWhatMattersMost_data()
    {
        QTest::addColumn<TurnActivity>("activity");
        QTest::addColumn<QString>("title");
        QTest::addColumn<bool>("isWorking");
        // Leaves out isWorking where the heading is not about work in progress, which also holds
        // for a turn that waits for approval.
        const auto row = [](const char *name, const TurnActivity &activity, const char *title, bool isWorking = false) {
            QTest::newRow(name) << activity << QString(title) << isWorking;
        };
        const Line::Step read = step("read"), bash = step("bash");
        row("a request before all else", {{bash}, "Special", {"bash"}, {"bash"}, "Live"}, "Waiting for approval");
        // The waiting id belongs to none of the steps, so it is ignored and the heading describes
        // the one step there is.
        row("a request of another run", {{read}, {}, {"bash"}}, "Reviewed project");
        row("a label before a command", {{bash}, "Special", {}, {"bash"}, "Live"}, "Special");
        // The earlier failure gives way while a command runs. With nothing running, as in the next
        // row, it comes before the live title.
        row("a command before a failure", {{step("read", failed), bash}, {}, {}, {"bash"}}, "Running a command", true);
        row("a failure before the live title", {{step("read", failed)}, {}, {}, {}, "Live"}, "Tool failed");
        row("live", {{read, bash}, {}, {}, {}, "Live"}, "Live", true);
        // Repeated steps count separately: two reads and a bash are three.
        row("several", {{read, read, bash}}, "3 steps");
        row("a plan", {{step("todowrite")}}, "Updated plan");
        row("a tool of ours", {{step("morvik_web_fetch")}}, "Read a web page");
        row("the browser", {{step("morvik_browser")}}, "Used the browser");
        row("the desktop", {{step("morvik_desktop")}}, "Used the computer");
        // Without the prefix morvik_ this isn't the tool above, so its bare name is shown.
        row("an unknown tool", {{step("webfetch")}}, "webfetch");
        // The refusal is in the title alone and there is no outcome. Spaces, capitals and the tab
        // must not hide it.
        row("a refusal of earlier versions", {{step("  DENIED\tbash")}}, "Action denied");
        row("all stopped", {{step("read", stopped), step("bash", stopped)}}, "Stopped");
        row("some denied", {{step("edit", editDenied), step("write", editDenied), read}}, "3 calls · 2 denied");
        // If all steps end alike, as in "all stopped", the heading can name that ending. These two
        // differ, so they are counted together as incomplete.
        row("different endings", {{step("read", failed), step("bash", stopped)}}, "2 calls · 2 incomplete");
    }
    void theHeadingSaysWhatMattersMost()
    {
        QFETCH(TurnActivity, activity);
        QTEST(activity.heading().title, "title");
        QTEST(activity.heading().isWorking, "isWorking");
    }

    void onlyTheNameOfAnActionIsPutIntoWords()
    {
        QCOMPARE(TurnActivity::liveTitle("Thinking", {"bash"}), "Thinking");
        // The same word is left alone when no action has that name, since it may be ordinary text.
        QCOMPARE(TurnActivity::liveTitle("bash", {}), "bash");
        QCOMPARE(TurnActivity::liveTitle("bash ls", {"read", "bash ls"}), "Running a command");
        // The title is an action but names no known tool, so the wording comes from the write
        // before it.
        QCOMPARE(TurnActivity::liveTitle("owls.css", {"read", "write", "owls.css"}), "Making changes");
        // The tool is listed but has no live wording of its own, which leaves the general word.
        QCOMPARE(TurnActivity::liveTitle("todowrite", {"todowrite"}), "Working");
        QCOMPARE(TurnActivity::liveTitle("morvik_web_search", {"bash", "morvik_web_search"}), "Searching the web");
    }

    void aSummaryNamesEachKindOfWorkOnce()
    {
        // Grep and read are the same kind of work and share one phrase, placed where the first of
        // them came.
        QCOMPARE(TurnActivity::summary({step("grep"), step("edit"), step("read"), step("bash")}),
            "Reviewed project, edited files, and ran commands");
        QCOMPARE(TurnActivity::summary({step("owl"), step("bat")}), "Project activity");
    }

    void aStepSaysHowFarItIs_data()
    {
        QTest::addColumn<TurnActivity>("activity");
        QTest::addColumn<QString>("caption");
        QTest::addColumn<QString>("status");
        const auto row = [](const char *name, const TurnActivity &activity, const char *caption, const char *status) {
            QTest::newRow(name) << activity << QString(caption) << QString(status);
        };
        // Both counts are set, though zero, so that there is something to show once the change is
        // finished.
        Line::Step edit{.id = "edit", .title = "edit", .file = "a.css", .additions = 0, .deletions = 0};
        row("a command that has not begun", {{step("bash")}, {}, {}, {}, "Live"}, "Ran", "");
        row("a command that runs", {{step("bash")}, {}, {}, {"bash"}}, "Running", "");
        row("a command that waits", {{step("bash")}, {}, {"bash"}}, "Running", "Waiting for approval");
        // The denial wins although the id is still in the list of those running.
        row("a refused command", {{step("bash", commandDenied)}, {}, {}, {"bash"}}, "Ran", "Command denied");
        row("a tool of ours that waits for consent", {{step("morvik_search_chats")}, "Special"}, "Searching chats", "");
        row("a live change", {{edit}, {}, {}, {}, "Live"}, "Editing", "");
        // The row above has its own copy of the step, so this changes only the next one. Finishing
        // is what turns "Editing" into "Edited" and brings out the counts, even with a live title.
        edit.finished = true;
        row("a finished change", {{edit}, {}, {}, {}, "Live"}, "Edited", "+0 -0");
    }
    void aStepSaysHowFarItIs()
    {
        QFETCH(TurnActivity, activity);
        QTEST(activity.rows().first().caption, "caption");
        QTEST(activity.rows().first().status, "status");
    }
};

QTEST_GUILESS_MAIN(TurnActivityTest)
#include "TurnActivityTest.moc"
