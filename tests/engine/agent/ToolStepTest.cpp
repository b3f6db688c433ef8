#include "engine/agent/ToolStep.h"

#include <QTest>

using namespace Qt::StringLiterals;

class ToolStepTest : public QObject
{
    Q_OBJECT

private slots:
    void saysWhatWasDone_data()
    {
        QTest::addColumn<Line::Step>("step");
        QTest::addColumn<QString>("running");
        QTest::addColumn<QString>("finished");
        const auto step = [](const QString &title, const QString &detail, const QString &file,
                              const QString &activity) {
            Line::Step step;
            step.title = title;
            step.detail = detail;
            step.file = file;
            step.activity = activity;
            return step;
        };
        QTest::newRow("file") << step(" Read a.txt", "", "a.txt", "") << "Reading"
                              << "Read";
        QTest::newRow("shortened path") << step("edit", "…/a.txt", "", "") << "Editing …/a.txt"
                                        << "Edited …/a.txt";
        QTest::newRow("search") << step("grep", "src", "", "TODO") << "Searching for TODO"
                                << "Searched for TODO";
        QTest::newRow("search without words") << step("glob", "", "", "") << "Searching project"
                                              << "Searched project";
        QTest::newRow("list") << step("ls", "", "", "") << "Listing"
                              << "Listed";
        QTest::newRow("lines") << step("bash", "x", "", "cd a\nls") << "Running cd a ls"
                               << "Ran cd a ls";
        QTest::newRow("reversed") << step("bash", "x", "", u"rm \u202eexe"_s) << u"Running rm \ufffdexe"_s
                                  << u"Ran rm \ufffdexe"_s;
        QTest::newRow("plan") << step("todowrite", "", "", "") << "Updating plan"
                              << "Updated plan";
        QTest::newRow("other") << step("task", "Find it", "", "") << "Find it"
                               << "Find it";
        QTest::newRow("no name") << step("  ", "", "", "") << "  "
                                 << "  ";
    }
    void saysWhatWasDone()
    {
        QFETCH(Line::Step, step);
        QTEST(ToolStep::caption(step, true), "running");
        QTEST(ToolStep::caption(step, false), "finished");
    }
};

QTEST_GUILESS_MAIN(ToolStepTest)
#include "ToolStepTest.moc"
