#include "engine/agent/EditPatch.h"

#include <QTest>

class EditPatchTest : public QObject
{
    Q_OBJECT

private slots:
    void showsTheLinesOfTheFile_data()
    {
        QTest::addColumn<QString>("patch");
        QTest::addColumn<QString>("before");
        QTest::addColumn<QString>("after");
        // Of the patch: what the user is shown before the change, and what is kept after it.
        QTest::addColumn<QString>("shown");
        QTest::addColumn<QString>("kept");

        const QString patch = "@@ -2,4 +2,4 @@\n a\n-b\n+c\n \n   d\n";
        const QString indented = "@@ -2,4 +2,4 @@\n   a\n-  b\n+  c\n \n     d\n";
        QTest::newRow("indented") << patch << "x\n  a\n  b\n\n    d\n"
                                  << "x\n  a\n  c\n\n    d\n"
                                  << indented << indented;
        QTest::newRow("CR LF") << patch << "x\r\n  a\r\n  b\r\n\r\n    d\r\n"
                               << "x\r\n  a\r\n  c\r\n\r\n    d\r\n"
                               << indented << indented;
        QTest::newRow("tab in place of blanks") << "@@ -1,2 +1,2 @@\n a\n-b\n+ b\n"
                                                << "\ta\n\tb\n"
                                                << "\ta\n  b\n"
                                                << "@@ -1,2 +1,2 @@\n \ta\n-\tb\n+\t b\n"
                                                << "@@ -1,2 +1,2 @@\n \ta\n-\tb\n+  b\n";
        const QString end = "@@ -1 +1 @@\n-a\n\\ No newline at end of file\n+b\n\\ No newline at end of file\n";
        QTest::newRow("no line break at the end") << end << "a"
                                                  << "b" << end << end;
        QTest::newRow("new file") << "@@ -0,0 +1,2 @@\n+a\n+b\n"
                                  << ""
                                  << "  a\n  b\n"
                                  << "@@ -0,0 +1,2 @@\n+a\n+b\n"
                                  << "@@ -0,0 +1,2 @@\n+  a\n+  b\n";
        QTest::newRow("another text") << patch << "x\ny\n"
                                      << "x\n"
                                      << ""
                                      << "";
    }
    void showsTheLinesOfTheFile()
    {
        QFETCH(QString, patch);
        QFETCH(QString, before);
        QFETCH(QString, after);
        const QString shown = EditPatch::withLinesOf(before, EditPatch::State::before, patch).value_or("");
        QTEST(shown, "shown");
        QTEST(EditPatch::withLinesOf(after, EditPatch::State::after, shown.isEmpty() ? patch : shown).value_or(""),
            "kept");
    }
};

QTEST_APPLESS_MAIN(EditPatchTest)
#include "EditPatchTest.moc"
