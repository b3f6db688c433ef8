/*
 * Checks the text search over chats, from the query to the finished answer. Each chat gives at
 * most one entry, with its name, the speaker and an excerpt of the newest message that matches and
 * counts.
 */
#include "engine/tools/chatMatches.h"

#include <QTest>

using namespace Qt::StringLiterals;

class ChatMatchesTest : public QObject
{
    Q_OBJECT

    static QString matchIn(const QList<Line> &lines, const QString &query)
    {
        return chatMatches({{.lines = lines, .name = "Chat"}}, query);
    }

private slots:
    void needsEveryWord_data()
    {
        QTest::addColumn<QString>("query");
        QTest::addColumn<bool>("isFound");
        // The first word is found without its accent, while further words need theirs. That is why
        // "cafe" fails two rows below, where it comes second.
        QTest::newRow("first word without its accent") << "CAFE" << true;
        QTest::newRow("further words in any order and case") << " owls\nCAFÉ\tthe" << true;
        QTest::newRow("further word without its accent") << "owls cafe" << false;
        QTest::newRow("one is missing") << "owls bats" << false;
        // Twelve words are looked at, so the thirteenth can't spoil the match.
        QTest::newRow("the thirteenth is missing") << u"owls "_s.repeated(12) + "bats" << true;
        QTest::newRow("no word") << "  " << false;
    }
    void needsEveryWord()
    {
        QFETCH(QString, query);
        QFETCH(bool, isFound);
        QCOMPARE(matchIn({{.user = true, .text = "The Café of owls"}}, query),
            isFound ? "Chat · User\nThe Café of owls" : "No matches.");
    }

    void takesTheNewestMessageThatStillCounts()
    {
        // The two newest messages don't count, one for its project and one for its failure. The
        // step's offset 9 lies just behind "Looking." and its line break, where the excerpt gets
        // an empty line. Step titles aren't searched.
        const QList<Line> lines{
            {.user = true, .text = "owls first"},
            {.text = "Looking.\nI found owls.", .steps = {{.id = "1", .offset = 9, .title = "grep bats"}}},
            {.text = "owls elsewhere", .previousProject = true},
            {.text = "owls failed", .failure = "No answer."},
        };
        QCOMPARE(matchIn(lines, "owls"), "Chat · Assistant\nLooking.\n\nI found owls.");
        QCOMPARE(matchIn(lines, "bats"), "No matches.");
    }

    void cutsTheExcerptAroundTheFirstWord()
    {
        const QString letter = u"e\u0301"_s;
        // The excerpt has 600 visible characters: 180 before the word, its own 3 and 417 after it.
        // An accented letter counts as one although it takes two UTF-16 units.
        QCOMPARE(matchIn({{.text = letter.repeated(500) + "owl" + u"🦉"_s.repeated(500)}}, "OWL"),
            "Chat · Assistant\n" + letter.repeated(180) + "owl" + u"🦉"_s.repeated(417));
    }

    void stopsAfterSixChats()
    {
        QList<ThreadInfo> chats;
        QStringList entries;
        for (int i = 0; i < 7; ++i) {
            // Both messages match, but only the newer one may appear.
            chats.append({.lines = {{.text = "owl"}, {.text = "owls"}}, .name = QString::number(i)});
            entries.append(QString::number(i) + " · Assistant\nowls");
        }
        QCOMPARE(chatMatches(chats, "owl"), entries.first(6).join("\n\n"));
    }
};

QTEST_GUILESS_MAIN(ChatMatchesTest)
#include "ChatMatchesTest.moc"
