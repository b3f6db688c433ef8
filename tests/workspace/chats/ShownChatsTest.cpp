#include "workspace/chats/ShownChats.h"
#include "tests/FakeKeyStore.h"
#include "workspace/core/LibraryState.h"

#include <QAbstractItemModelTester>
#include <QSignalSpy>
#include <QTest>

class ShownChatsTest : public QObject
{
    Q_OBJECT

private slots:
    void onlyWhatHasChangedIsDrawnAgain()
    {
        FakeKeyStore keys;
        LibraryState library(keys);
        ShownChats shown(library);
        const QAbstractItemModelTester chatsAreSound(shown.chats());
        ThreadInfo owls{.lines = {{.user = true, .text = "Owls"}, {.text = "Owls are"}}};
        library.change().threads = {owls, {.name = "Bats"}};
        library.change().current = owls.id;
        QCoreApplication::processEvents();
        QCOMPARE(shown.chats()->rowCount(), 2);
        QCOMPARE(value(shown.chats(), 1, "title"), "Bats");

        const QSignalSpy chatChanged(shown.chats(), &QAbstractItemModel::dataChanged);
        library.changeChat(owls.id)->lines[1].text += " birds.";
        QCoreApplication::processEvents();
        QCOMPARE(chatChanged.size(), 0);

        library.changeChat(owls.id)->lines.append(Line{.text = "More?"});
        library.changeChat(owls.id)->name = "Birds";
        QCoreApplication::processEvents();
        QCOMPARE(value(shown.chats(), 0, "title"), "Birds");
        QCOMPARE(shown.conversationTitle(), "Birds");
        QCOMPARE(chatChanged.size(), 1);

        library.change().threads.removeFirst();
        QCoreApplication::processEvents();
        QVERIFY(!shown.hasCurrent());
        QCOMPARE(shown.conversationTitle(), "New chat");
        QCOMPARE(value(shown.chats(), 0, "title"), "Bats");
    }

    void viewsReadRecordsAsObjects()
    {
        RecordList<Line> list;
        Line line{.text = "x", .created = Date{0}};
        line.steps = {{.id = "1", .title = "read", .outcome = Line::Step::Outcome::failed}};
        list.show({line});
        const QVariantMap step = value(&list, 0, "steps").toList().value(0).toMap();
        QCOMPARE(step["title"], "read");
        QCOMPARE(step["outcome"], "Tool failed");
        QVERIFY(!step["additions"].isValid());
        QCOMPARE(value(&list, 0, "created").toDateTime().date().year(), 2001);
    }

private:
    static QVariant value(const QAbstractItemModel *list, int row, const QByteArray &role)
    {
        return list->index(row, 0).data(list->roleNames().key(role));
    }
};

QTEST_GUILESS_MAIN(ShownChatsTest)
#include "ShownChatsTest.moc"
