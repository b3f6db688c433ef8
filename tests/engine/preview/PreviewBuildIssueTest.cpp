/*
 * Gives PreviewBuildIssue::find() pieces of build output together with a project folder and
 * compares the message it makes. The data rows vary the error, the indented place below it and the
 * path named there. An empty expected message stands for no issue at all.
 */
#include "engine/preview/PreviewBuildIssue.h"

#include "tests/TestFolder.h"

#include <QTest>

class PreviewBuildIssueTest : public QObject
{
    Q_OBJECT

private slots:
    void findsTheFirstError_data()
    {
        QTest::addColumn<QString>("output");
        QTest::addColumn<QString>("message");
        // One error is followed by an empty line and the other is not, so a place must be found
        // after either.
        const QString unresolved = "X [ERROR] Could not resolve \"./Button\"\n\n", other = "X [ERROR] Expected \"}\"\n";
        const QString place = "    src/App.tsx:3:7:\n      3 | import Button\n";
        QTest::newRow("import") << unresolved + place << "Unresolved import in src/App.tsx at line 3";
        QTest::newRow("syntax") << other + place + unresolved << "Build error in src/App.tsx at line 3";
        QTest::newRow("warning") << "X [WARNING] x\n" + place << "";
        QTest::newRow("warning first") << "X [WARNING] x\n    src/App.tsx:1:1:\n" + other + place
                                       << "Build error in src/App.tsx at line 3";
        // The place below the warning belongs to the warning, so the error before it stays without
        // one.
        QTest::newRow("place of the next message") << other + "X [WARNING] x\n" + place << "";
        QTest::newRow("no place") << unresolved << "";
        QTest::newRow("not indented") << unresolved + "src/App.tsx:3:7:" << "";
        QTest::newRow("line 0") << unresolved + " src/App.tsx:0:7:" << "";
        QTest::newRow("missing file") << unresolved + " src/Gone.tsx:3:7:" << "";
        QTest::newRow("outside") << unresolved + " src/../../x.tsx:3:7:" << "";
    }
    void findsTheFirstError()
    {
        QFETCH(QString, output);
        const TestFolder folder;
        // The only file in the folder. A place naming another path, as in the row with Gone.tsx,
        // gives no issue.
        folder.write("src/App.tsx");
        const auto issue = PreviewBuildIssue::find(output, folder.path());
        QTEST(issue ? issue->message() : QString(""), "message");
    }
};

QTEST_GUILESS_MAIN(PreviewBuildIssueTest)
#include "PreviewBuildIssueTest.moc"
