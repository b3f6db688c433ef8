#include "engine/attachments/SourceDecoding.h"

#include "tests/engine/attachments/ScriptedReader.h"
#include "tests/engine/attachments/wordsRight.h"
#include "tests/resultOf.h"

#include <QProcess>
#include <QtEndian>

#include <sys/stat.h>

using namespace Qt::StringLiterals;

static const QString pictures = QT_TESTCASE_SOURCEDIR "/engine/attachments/pictures/";
static const QString noSource = "Choose a text file or screenshot.";
static const QString tooLarge = "Choose a source under 12 MB.";
static const QString unreadable = "Could not open this screenshot.";

static QSize sizeOfPng(const QByteArray &png)
{
    return {qFromBigEndian<int>(png.constData() + 16), qFromBigEndian<int>(png.constData() + 20)};
}

class SourceDecodingTest : public QObject
{
    Q_OBJECT

private:
    QList<QByteArray> m_previews;
    const SourceDecoding::Preview m_keep = [this](const QByteArray &png) { m_previews.append(png); };

    Task<Source> decode(const QByteArray &bytes) { return SourceDecoding::decode(bytes, "a", m_keep); }
    Task<Source> decodeFile(const QString &path) { return SourceDecoding::decodeFile(path, "a", m_keep); }

private slots:
    void init() { m_previews.clear(); }

    void readsText_data()
    {
        QTest::addColumn<QByteArray>("bytes");
        QTest::addColumn<QString>("text");
        const auto whole = [](const char *name, const QString &text) { QTest::newRow(name) << text.toUtf8() << text; };
        whole("blanks", " \n");
        whole("SVG", "<svg xmlns='http://www.w3.org/2000/svg'/>");
        whole("like a PBM", "P1 is the first thing to do");
        whole("like a BMP", "BM meeting on Monday, with everybody");
        const QString start = QString(11'999, 'a') + "👩‍👩‍👧";
        QTest::newRow("cut after an emoji") << (start + "b").toUtf8() << start;
        QTest::newRow("the most bytes") << QByteArray(12'000'000, 'a') << QString(12'000, 'a');
    }
    void readsText()
    {
        QFETCH(QByteArray, bytes);
        QFETCH(QString, text);
        const TestFolder folder;
        const Source source = resultOf(decodeFile(folder.write("a", bytes)));
        QCOMPARE(source, (Source{.id = source.id, .name = "a", .text = text}));
    }

    void refusesBytes_data()
    {
        QTest::addColumn<QByteArray>("bytes");
        QTest::addColumn<QString>("sentence");
        QTest::newRow("empty") << QByteArray() << noSource;
        QTest::newRow("NUL") << "a\0b"_ba << noSource;
        QTest::newRow("Latin-1") << "Caf\xe9"_ba << noSource;
        QTest::newRow("one byte too many") << QByteArray(12'000'001, 'a') << tooLarge;
        QTest::newRow("a broken picture") << "GIF89a is a format"_ba << unreadable;
        QTest::newRow("HEIC") << "\0\0\0\030ftypheic"_ba << unreadable;
    }
    void refusesBytes()
    {
        QFETCH(QByteArray, bytes);
        QFETCH(QString, sentence);
        QCOMPARE(problemOf(decode(bytes)), sentence);
        QVERIFY(m_previews.isEmpty());
    }

    void refusesFiles()
    {
        const TestFolder folder;
        QCOMPARE(mkfifo(qPrintable(folder.path("pipe")), 0600), 0);
        for (const QString &path : {folder.path("pipe"), u"/dev/zero"_s, folder.path()})
            QCOMPARE(problemOf(decodeFile(path)), noSource);
        QVERIFY(QFile::resize(folder.write("huge"), 50'000'000'000));
        QCOMPARE(problemOf(decodeFile(folder.path("huge"))), tooLarge);
        QCOMPARE(problemOf(decodeFile(folder.path("gone"))), "“a” could not be read: No such file or directory.");
    }

    // It is a real xterm, in ten points.
    void readsADarkTerminal()
    {
        QFile written(pictures + "terminal.txt");
        QVERIFY(written.open(QFile::ReadOnly));
        const Source source = resultOf(decodeFile(pictures + "terminal.png"));
        QVERIFY2(wordsRight(written.readAll(), source.text) >= 95, qPrintable(source.text));
        QVERIFY(source.text.contains("bool Sending::hasDraft() const\n{\n"));
        QCOMPARE(m_previews, QList{source.thumbnail});
        QCOMPARE(sizeOfPng(source.thumbnail), QSize(720, 450));
    }

    void readsALightPageWithDarkParts_data()
    {
        QTest::addColumn<QStringList>("conversion");
        for (const char *format : {"png", "jpeg", "gif", "tiff", "webp", "bmp"})
            QTest::newRow(format) << QStringList{"-quality", "95", format + u":-"_s};
        QTest::newRow("stored on its side") << QStringList{"-rotate", "270", "-orient", "RightTop", "tiff:-"};
        QTest::newRow("larger than is read") << QStringList{"-resize", "300%", "png:-"};
    }
    void readsALightPageWithDarkParts()
    {
        QFETCH(QStringList, conversion);
        QProcess convert;
        convert.start("convert", QStringList(pictures + "page.png") + conversion);
        QVERIFY(convert.waitForFinished(-1));
        const Source source = resultOf(decode(convert.readAllStandardOutput()));
        for (const char *words : {"The Time Table", "Cannot read properties", "sleep by day", "Billing and plans"})
            QVERIFY2(source.text.contains(words), qPrintable(source.text));
        QCOMPARE(sizeOfPng(source.thumbnail).width(), 720);
    }

    void findsNoTextInAPhoto()
    {
        QCOMPARE(
            problemOf(decodeFile(pictures + "photo.jpg")), "No text detected. DeepSeek can use screenshot text only.");
        QCOMPARE(m_previews.size(), 1);
    }

    void trustsNoReader()
    {
        const ScriptedReader reader;
        for (const char *script : {"thumbnail; echo half; kill -ABRT $$", "true", "thumbnail; yes"})
            QCOMPARE(problemOf(decode(reader.picture(script))), unreadable);
        QCOMPARE(resultOf(decode(reader.picture("thumbnail; seq 9999"))).text.size(), 12'000);
    }
};

QTEST_GUILESS_MAIN(SourceDecodingTest)
#include "SourceDecodingTest.moc"
