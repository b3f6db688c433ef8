/*
 * Checks when BundleFormatter gives a formatted text and when it gives nothing. Some tests call
 * useFormatter(), which writes a small script and points BRINDLARK_RESOURCES at its folder, so
 * that the script answers in place of the usual formatter. cleanup() unsets the variable after
 * each row, so the next one starts with the usual formatter again.
 */
#include "engine/files/BundleFormatter.h"

#include "tests/RealFiles.h"
#include "tests/resultOf.h"
#include "tests/TestFolder.h"

#include <QTest>

using namespace std::chrono_literals;

class BundleFormatterTest : public QObject
{
    Q_OBJECT

    static std::optional<QString> formatted(const QString &text, const QString &extension)
    {
        return resultOf(BundleFormatter::format(text, extension, 60s));
    }

    // Of this many bytes, on one line.
    static QString minified(int bytes) { return "a={b:'" + QString(bytes - 10, 'x') + "é'}"; }

    void useFormatter(const QByteArray &script)
    {
        m_resources.write(
            "formatter/format.js", "const fs = require('fs'), text = fs.readFileSync(0, 'utf8');" + script);
        qputenv("BRINDLARK_RESOURCES", m_resources.path().toUtf8());
    }

    TestFolder m_resources;

private slots:
    void cleanup() { qunsetenv("BRINDLARK_RESOURCES"); }

    void formatsRealBundles()
    {
        const QString script = formatted(RealFiles::read(RealFiles::jquery), "js").value_or("");
        QVERIFY(script.count('\n') > 3'000);
        QVERIFY(script.contains("\n  \"use strict\";\n"));
        // The extension is in capitals here, and the text has to be formatted all the same.
        const QString style = formatted(RealFiles::read(RealFiles::bootstrap), "CSS").value_or("");
        QVERIFY(style.contains("\n.d-none {\n  display: none !important\n}"));
    }

    void takesOnlyMinifiedFiles_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("extension");
        QTest::addColumn<bool>("isFormatted");
        // The line has 6 + 490 + 4 bytes, as é takes two in UTF-8, but only 499 characters. It is
        // the second line that reaches the limit, so looking at the first is not enough.
        QTest::newRow("a line of 500 bytes") << "\n" + minified(500) + "\n" << "mjs" << true;
        QTest::newRow("lines of 499 bytes") << minified(499) + "\n" + minified(499) << "js" << false;
        QTest::newRow("the largest") << minified(1'048'576) << "cjs" << true;
        QTest::newRow("one byte more") << minified(1'048'577) << "js" << false;
        QTest::newRow("another language") << minified(500) << "ts" << false;
        QTest::newRow("nothing to change") << "// " + minified(500) << "js" << false;
        // If each brace stands on its own line, two spaces further in than the last, 2,000 of them
        // need 2 × (0 + 1 + … + 1,999) = 3,998,000 spaces. A tiny text can have a huge result.
        QTest::newRow("a result of 4 MB") << QString(2'000, '{') << "js" << false;
    }
    void takesOnlyMinifiedFiles()
    {
        QFETCH(QString, text);
        QFETCH(QString, extension);
        QTEST(formatted(text, extension).has_value(), "isFormatted");
    }

    void trustsOnlyAResultThatDiffersInSpace_data()
    {
        QTest::addColumn<QByteArray>("script");
        QTest::addColumn<bool>("isFormatted");
        QTest::newRow("white space") << QByteArray("console.log(text.replace('=', ' \\t\\v\\f\\r='))") << true;
        QTest::newRow("another character") << QByteArray("console.log(text.replace('b', 'c'))") << false;
        QTest::newRow("a character less") << QByteArray("console.log(text.slice(0, -1))") << false;
        // The printed text alone would pass, so the failure of the process has to count too.
        QTest::newRow("failure at the end") << QByteArray("console.log(text); throw 1") << false;
    }
    void trustsOnlyAResultThatDiffersInSpace()
    {
        QFETCH(QByteArray, script);
        useFormatter(script);
        QTEST(formatted(minified(500), "js").has_value(), "isFormatted");
    }

    void endsAFormatterThatTakesTooLong()
    {
        // QFileInfo::exists() follows the link, so it turns false when the process has gone from
        // /proc.
        useFormatter("fs.symlinkSync('/proc/' + process.pid, __dirname + '/process'); for (;;);");
        QVERIFY(!resultOf(BundleFormatter::format(minified(500), "js", 2s)));
        QTRY_VERIFY(!QFileInfo::exists(m_resources.path("formatter/process")));
    }
};

QTEST_GUILESS_MAIN(BundleFormatterTest)
#include "BundleFormatterTest.moc"
