#include "workspace/chats/ShownChats.h"
#include "base/RecordList.h"
#include "tests/FakeKeyStore.h"
#include "workspace/core/LibraryState.h"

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
        ThreadInfo owls{.lines = {{.user = true, .text = "Owls"}, {.text = "Owls are"}}};
        library.change().threads = {owls, {.name = "Bats"}};
        library.change().current = owls.id;
        QCoreApplication::processEvents();
        QCOMPARE(shown.chatRows().size(), 2);
        QCOMPARE(shown.chatRows()[1].title, "Bats");

        const QList<ChatRow> before = shown.chatRows();
        library.changeChat(owls.id)->lines[1].text += " birds.";
        QCoreApplication::processEvents();
        QVERIFY(shown.chatRows().isSharedWith(before));

        library.changeChat(owls.id)->lines.append(Line{.text = "More?"});
        library.changeChat(owls.id)->name = "Birds";
        QCoreApplication::processEvents();
        QCOMPARE(shown.chatRows()[0].title, "Birds");
        QCOMPARE(shown.conversationTitle(), "Birds");

        library.change().threads.removeFirst();
        QCoreApplication::processEvents();
        QVERIFY(!shown.hasCurrent());
        QCOMPARE(shown.conversationTitle(), "New chat");
        QCOMPARE(shown.chatRows()[0].title, "Bats");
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
