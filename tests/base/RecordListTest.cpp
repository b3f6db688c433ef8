#include "base/RecordList.h"

#include <QAbstractItemModelTester>
#include <QTest>

struct Letter
{
    QChar id;
    bool isCapital = false;

    bool operator==(const Letter &) const = default;
};
BOOST_DESCRIBE_STRUCT(Letter, (), (id, isCapital))

static QList<Letter> lettersOf(const QString &text)
{
    QList<Letter> letters;
    for (const QChar letter : text)
        letters.append({letter.toLower(), letter.isUpper()});
    return letters;
}

class RecordListTest : public QObject
{
    Q_OBJECT

private slots:
    void rearrangingKeepsAsManyRowsAsItCan_data()
    {
        QTest::addColumn<QString>("after");
        QTest::addColumn<QString>("kept");
        QTest::newRow("one moves to the top") << "eabcdf"
                                              << "abcdf";
        QTest::newRow("one moves to the end") << "bcdefa"
                                              << "bcdef";
        QTest::newRow("some go and come in several places") << "xbcyzfw"
                                                            << "bcf";
        QTest::newRow("content changes") << "aBcdeF"
                                         << "abcdef";
        QTest::newRow("two groups swap") << "efabcd"
                                         << "abcd";
        QTest::newRow("all go") << ""
                                << "";
    }
    void rearrangingKeepsAsManyRowsAsItCan()
    {
        QFETCH(QString, after);
        QFETCH(QString, kept);
        RecordList<Letter> list;
        const QAbstractItemModelTester isSound(&list);
        list.rearrange(lettersOf("abcdef"));
        QList<QPersistentModelIndex> rows;
        for (int row = 0; row < list.rowCount(); ++row)
            rows.append(list.index(row));

        list.rearrange(lettersOf(after));
        QCOMPARE(list.records(), lettersOf(after));
        QString survivors;
        for (const QPersistentModelIndex &row : rows)
            survivors += row.data(Qt::UserRole).toString();
        QCOMPARE(survivors, kept);
    }
};

QTEST_GUILESS_MAIN(RecordListTest)
#include "RecordListTest.moc"
