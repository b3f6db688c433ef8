#include "tests/SampleChats.h"
#include "tests/TestServices.h"
#include "workspace/chats/Chats.h"
#include "workspace/transcript/Transcript.h"

#include <QSignalSpy>
#include <QTest>

using namespace Qt::StringLiterals;

static QString described(const MarkedText &text)
{
    return text.hit.isEmpty() ? text.before : text.before + u'[' + text.hit + u']' + text.after;
}

struct SearchDesk
{
    TestServices services;
    Workspace workspace{services.forWorkspace()};
    ChatSearch &search = *workspace.transcript()->search();
    SampleChats sample{workspace};
    const QUuid menu = sample.add("/p/shop", "Menu", {"A Café menu", "Here is the café.", "Thanks"});
    const QUuid owls = sample.add("/p/zoo", "Owls", {"Owls please"});
    const QUuid bats = sample.add("/p/zoo", "Bats");

    SearchDesk() { workspace.window()->setSearchOpen(true); }

    QStringList found(const QString &query)
    {
        QSignalSpy answered(&search, &ChatSearch::selected);
        search.find(query);
        if (!query.trimmed().isEmpty() && !answered.wait())
            return {"no answer"};
        QStringList texts;
        for (const ChatMatch &match : search.matches()->records())
            texts << (described(match.title) + u' ' + described(match.project) + u' ' + described(match.excerpt))
                         .trimmed();
        return texts;
    }
};

class ChatSearchTest : public QObject
{
    Q_OBJECT

private slots:
    void findsEachChatOnce_data()
    {
        QTest::addColumn<QString>("query");
        QTest::addColumn<QStringList>("matches");
        QTest::newRow("blanks") << " \n" << QStringList{"Menu shop", "Owls zoo", "Bats zoo"};
        QTest::newRow("the newest message, whatever its case and accents")
            << " CAFE " << QStringList{"Menu shop Here is the [café]."};
        QTest::newRow("the title before a message") << "owl" << QStringList{"[Owl]s zoo"};
        QTest::newRow("the project") << "zo" << QStringList{"Owls [zo]o", "Bats [zo]o"};
        QTest::newRow("nothing") << "heron" << QStringList{};
        QTest::newRow("only an accent") << "\u0301" << QStringList{};
    }
    void findsEachChatOnce()
    {
        QFETCH(QString, query);
        QFETCH(QStringList, matches);
        QCOMPARE(SearchDesk().found(query), matches);
    }

    void theExcerptIsOneLineAroundTheHit_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("excerpt");
        const QString family = u"👨‍👩‍👧"_s;
        QTest::newRow("26 before") << QString(26, u'a') + "hit" << QString(26, u'a') + "[hit]";
        QTest::newRow("far inside") << QString(100, u'a') + "hit" + QString(200, u'b')
                                    << "…" + QString(26, u'a') + "[hit]" + QString(101, u'b');
        QTest::newRow("characters, not units") << family.repeated(27) + "hit" << "…" + family.repeated(26) + "[hit]";
        QTest::newRow("line breaks") << "a\r\nb\u2028hit\n\nc"
                                     << "a b [hit]  c";
        QTest::newRow("letters that fold into two") << QString(30, u'ß') + "hit" << "…" + QString(26, u'ß') + "[hit]";
    }
    void theExcerptIsOneLineAroundTheHit()
    {
        QFETCH(QString, text);
        QFETCH(QString, excerpt);
        const ThreadInfo chat{.lines = {{.text = text}}, .name = "Chat"};
        QCOMPARE(described(ChatIndex::of({chat}, {}).find("hit").first().excerpt), excerpt);
    }

    void theSelectionGoesAroundTheEnds()
    {
        SearchDesk test;
        test.search.moveSelection(-1);
        QCOMPARE(test.search.selection(), 2);
        test.search.moveSelection(1);
        QCOMPARE(test.search.selection(), 0);
        test.found("heron");
        test.search.moveSelection(1);
        test.search.openSelection();
        QVERIFY(test.workspace.window()->searchOpen());
    }

    void returnWaitsForTheMatchesOfWhatWasTyped()
    {
        SearchDesk test;
        test.search.moveSelection(1);
        test.search.find("thanks");
        test.search.find("cafe");
        test.search.openSelection();
        QTRY_VERIFY(!test.workspace.window()->searchOpen());
        const ThreadInfo *chat = test.workspace.library()->currentChat();
        QCOMPARE(chat->id, test.menu);
        QCOMPARE(test.workspace.transcript()->searchTarget(), chat->lines[1].id);
    }

    void eachOpeningStartsAfresh()
    {
        SearchDesk test;
        test.search.find("cafe");
        test.search.openSelection();
        test.workspace.window()->setSearchOpen(false);
        QCOMPARE(test.search.matches()->rowCount(), 0);
        test.sample.add("/p/zoo", "Herons");
        test.workspace.window()->setSearchOpen(true);
        QCOMPARE(test.search.matches()->rowCount(), 4);
        QCOMPARE(test.found("heron"), QStringList{"[Heron]s zoo"});
        QVERIFY(!test.workspace.library()->currentChat());
    }
};

QTEST_GUILESS_MAIN(ChatSearchTest)
#include "ChatSearchTest.moc"
