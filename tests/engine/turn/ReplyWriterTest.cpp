/*
 * Tests how ReplyWriter turns the events of a run into a reply. The writer gets the run, the
 * project folder and the line at the start, and each later call is handed the line again and
 * changes it: text is appended, and tools and activities become steps that remember where in the
 * text they happened. The remaining tests cover how paths are shortened to the project and how
 * diffs are counted.
 */
#include "engine/turn/ReplyWriter.h"

#include <QTest>

static const QUuid run("{1a2b3c4d-0000-4000-8000-00000000000e}");
static const QString project = "/home/me/site";

class ReplyWriterTest : public QObject
{
    Q_OBJECT

private slots:
    void countsBytesWhateverThePieces()
    {
        const QString emoji = QStringLiteral("😀"), text = "aé€" + emoji;
        Line reply;
        ReplyWriter writer(run, project, reply);
        // The emoji is split between its two halves, as a stream may do. Counted piece by piece, a
        // lone half would give wrong bytes; together the text has 1 + 2 + 3 + 4 = 10.
        writer.addText(reply, "aé€" + emoji.first(1));
        writer.addText(reply, emoji.last(1));
        writer.addTool(reply, "call", "bash", {});
        QCOMPARE(reply.text, text);
        QCOMPARE(reply.steps[0].offset, int(text.toUtf8().size()));
        // The run's id in capitals stands before the call's own, which keeps equal call ids of
        // different runs apart.
        QCOMPARE(reply.steps[0].id, "1A2B3C4D-0000-4000-8000-00000000000E:call");
    }

    void goesOnBelowAnEarlierText()
    {
        Line reply{.text = "Grüße"};
        ReplyWriter writer(run, project, reply);
        writer.addText(reply, "a");
        writer.addText(reply, "b");
        writer.addActivity(reply, "Building");
        QCOMPARE(reply.text, "Grüße\n\nab");
        // Only what came after the writer was made counts as new. It is trimmed because the blank
        // line between old and new text may belong to it.
        QCOMPARE(writer.newText(reply).trimmed(), "ab");
        QCOMPARE(reply.steps[0].offset, 11);
    }

    void namesFilesOfTheProject_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("file");
        QTest::newRow("inside") << "/home/me/site/src/a.ts"
                                << "src/a.ts";
        QTest::newRow("relative") << "src/a.ts"
                                  << "src/a.ts";
        // The path begins with the same letters as the project but is a different folder.
        // Comparing without the slash after the name would take it for a file inside.
        QTest::newRow("outside") << "/home/me/site2/a.ts"
                                 << "";
        QTest::newRow("the project") << "/home/me/site"
                                     << "";
        QTest::newRow("none") << ""
                              << "";
    }
    void namesFilesOfTheProject()
    {
        QFETCH(QString, path);
        Line reply;
        ReplyWriter(run, project, reply).addTool(reply, "1", "read", {path, "x"});
        QTEST(reply.steps[0].file, "file");
        QCOMPARE(reply.steps[0].activity, "x");
    }

    void keepsAnEarlierCallOfTheSameID()
    {
        Line reply;
        // The writer can be const because the tool calls record their progress in the reply and
        // not in the writer.
        const ReplyWriter writer(run, project, reply);
        for (const QString command : {"ls", "pwd"}) {
            writer.beginTool(reply, "1");
            writer.addTool(reply, "1", "bash", {});
            writer.beginTool(reply, "1"); // Still the same.
            // Until finishTool, the same id means the same step, and a later call fills in what is
            // known by then. After it, the same id starts a new step, so two rounds give two.
            writer.addTool(reply, "1", command, {"", command});
            writer.finishTool(reply, "1");
        }
        QCOMPARE(reply.steps.size(), 2);
        QCOMPARE(reply.steps[0].activity, "ls");
        QCOMPARE(reply.steps[1].activity, "pwd");
    }

    void countsChangedLines()
    {
        Line reply;
        const ReplyWriter writer(run, project, reply);
        writer.addTool(reply, "1", "edit", {});
        Approval edit;
        edit.callID = "1";
        edit.title = "a.ts";
        // The line with @@ and the unchanged one don't count. Two lines begin with a plus and one
        // with a minus.
        edit.details = "@@ -1,2 +1,3 @@\n same\n-old\n+new\n+more\n";
        writer.addEdit(reply, edit);
        QCOMPARE(reply.steps[0].file, "a.ts");
        QCOMPARE(reply.steps[0].additions, 2);
        QCOMPARE(reply.steps[0].deletions, 1);
        // An edit for a call that the reply doesn't have is ignored and adds no step.
        edit.callID = "unknown";
        writer.addEdit(reply, edit);
        QCOMPARE(reply.steps.size(), 1);
    }

    void shortensTitles_data()
    {
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("shown");
        const QString longName(200, 'x');
        QTest::newRow("the project") << "/home/me/site"
                                     << "site";
        QTest::newRow("file") << " /home/me/site/src/a.ts\n"
                              << "src/a.ts";
        // The project is recognised without its leading slash too.
        QTest::newRow("without the first slash") << "home/me/site/src/a.ts"
                                                 << "src/a.ts";
        QTest::newRow("another project") << "/home/me/site2/a.ts"
                                         << "/home/me/site2/a.ts";
        // A path loses its beginning, because the file name at the end matters most: the dots, 91
        // letters and "end" make 95 characters. A command, in the next row, loses its end instead.
        QTest::newRow("long file") << "/home/me/site/" + longName + "end" << "…" + QString(91, 'x') + "end";
        QTest::newRow("long command") << "ls " + longName << "ls " + QString(91, 'x') + "…";
        // Exactly 95 characters are still shown whole, so the limit includes the last one.
        QTest::newRow("just fits") << QString(95, 'x') << QString(95, 'x');
    }
    void shortensTitles()
    {
        QFETCH(QString, title);
        QTEST(ReplyWriter(run, project, {}).shortTitle(title), "shown");
    }
};

QTEST_GUILESS_MAIN(ReplyWriterTest)
#include "ReplyWriterTest.moc"
