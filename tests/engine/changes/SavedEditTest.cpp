/*
 * Tests which edits SavedEdit::of() keeps and whether a kept edit notices that its content has
 * changed. The table starts from an accepted edit and varies the path, the patch or the content
 * alone, so a failing row points to one cause.
 */
#include "engine/changes/SavedEdit.h"

#include <QTest>

class SavedEditTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsWhatMayBeKept_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("patch");
        QTest::addColumn<QString>("content");
        QTest::addColumn<bool>("kept");
        // The prefix and 262,141 letters make 262,144 characters, the longest patch that is kept.
        // The next row adds a single letter and must be refused.
        const QString patch = "@@ -0,0 +1 @@\n+a", largest = "@@ " + QString(262'141, 'a');
        QTest::newRow("source") << "src/app.js" << patch << "a" << true;
        QTest::newRow("public half of a key") << "keys/id_rsa.pub" << patch << "a" << true;
        QTest::newRow("environment") << "src/.env.local" << patch << "a" << false;
        QTest::newRow("dependency") << "a/node_modules/b.js" << patch << "a" << false;
        QTest::newRow("key") << "certs/Server.PEM" << patch << "a" << false;
        QTest::newRow("file header") << "a.js"
                                     << "--- a.js\n" + patch << "a" << false;
        QTest::newRow("largest patch") << "a.js" << largest << "a" << true;
        QTest::newRow("too large patch") << "a.js" << largest + 'a' << "a" << false;
        // The patch limit counts UTF-8 bytes. These 131,074 characters look short enough, but é
        // takes two bytes: 3 + 2 × 131,071 = 262,145, one byte too many.
        QTest::newRow("too large in bytes alone") << "a.js"
                                                  << "@@ " + QString(131'071, QChar(0xe9)) << "a" << false;
        QTest::newRow("largest content") << "a.js" << patch << QString(524'287, 'a') << true;
        // Content of exactly 524,288 characters is already refused, while a patch may reach its
        // own limit.
        QTest::newRow("too large content") << "a.js" << patch << QString(524'288, 'a') << false;
    }
    void keepsWhatMayBeKept()
    {
        QFETCH(QString, path);
        QFETCH(QString, patch);
        QFETCH(QString, content);
        QTEST(SavedEdit::of(path, patch, content).has_value(), "kept");
    }

    void noticesTheSmallestChange()
    {
        const auto edit = SavedEdit::of("a.txt", "@@ -1 +1 @@", "grüß\n");
        QVERIFY(edit && edit->matches("grüß\n"));
        QVERIFY(!edit->matches("grüß\n\n"));
    }
};

QTEST_GUILESS_MAIN(SavedEditTest)
#include "SavedEditTest.moc"
