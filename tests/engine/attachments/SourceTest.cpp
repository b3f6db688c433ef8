#include "engine/attachments/Source.h"

#include "engine/attachments/linksIn.h"

#include <QTest>

class SourceTest : public QObject
{
    Q_OBJECT

private slots:
    void onlyAPlainWebAddressIsALink()
    {
        const Source link{.name = "https://example.org/a?to=http://b"};
        QVERIFY(link.key() == Source::Key(link.name));
        QCOMPARE(link.displayName(), "example.org/a?to=http://b");
        QCOMPARE(link.symbol(), "globe02");

        const QList<Source> others{{.name = "example.org"}, {.name = "ftp://example.org"},
            {.name = "https://example.org/a b"}, {.name = "https://me@example.org"},
            {.name = link.name, .projectPath = "a.css"}, {.name = link.name, .element = Source::Element{"/", "h1"}}};
        for (const Source &other : others) {
            QVERIFY2(other.key() == Source::Key(other.id), qPrintable(other.name));
            QCOMPARE(other.displayName(), other.name);
            QCOMPARE(other.symbol(), other.element ? "cursorRectangleSelection01" : "file02");
        }
    }

    void findsLinks_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("links");
        QTest::newRow("in their order") << "http://b.org/\nand https://a.org/?q=1#x"
                                        << "http://b.org/ https://a.org/?q=1#x";
        QTest::newRow("without a scheme") << "See www.example.org."
                                          << "http://www.example.org";
        QTest::newRow("final punctuation") << "**https://a.org/x**?! „https://b.org“…"
                                           << "https://a.org/x https://b.org";
        QTest::newRow("its own brackets") << "(https://a.org/Owl_(bird))"
                                          << "https://a.org/Owl_(bird)";
        QTest::newRow("Markdown") << "[https://a.org](https://b.org/c),too"
                                  << "https://a.org https://b.org/c";
        QTest::newRow("quoted") << "<http://a.org> `http://[::1]:80` \"http://c.org\">"
                                << "http://a.org http://[::1]:80 http://c.org";
        QTest::newRow("a link in a link") << "https://a.org/?to=https://b.org"
                                          << "https://a.org/?to=https://b.org";
        QTest::newRow("none") << "README.md mailto:me@www.a.org ftp://www.a.org awww.so /var/www.old https://. www."
                              << "";
        QTest::newRow("a megabyte of beginnings") << QString("(www.) ").repeated(150'000) << "";
    }
    void findsLinks()
    {
        QFETCH(QString, text);
        QFETCH(QString, links);
        QCOMPARE(linksIn(text).join(' '), links);
    }
};

QTEST_GUILESS_MAIN(SourceTest)
#include "SourceTest.moc"
