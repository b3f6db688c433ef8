#include "engine/models/ChatModel.h"

#include <QTest>

class ChatModelTest : public QObject
{
    Q_OBJECT

private slots:
    void tellsTheServiceOneStepMore()
    {
        QByteArrayList stored, sent;
        for (const Effort effort : allEfforts) {
            QCOMPARE(effortAt(int(effort)), effort);
            stored.append(textOf(effort));
            sent.append(wireEffort(effort));
        }
        QCOMPARE(stored, QByteArrayList({"none", "low", "medium", "high", "xhigh"}));
        QCOMPARE(sent, QByteArrayList({"none", "low", "high", "xhigh", "max"}));
        QVERIFY(!effortAt(5) && !effortAt(-1));
    }
};

QTEST_GUILESS_MAIN(ChatModelTest)
#include "ChatModelTest.moc"
