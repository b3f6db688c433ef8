/*
 * Checks each effort in allEfforts, in order, for its stored name and the word sent to the
 * service: from medium upwards that is one step more, as xhigh becomes max.
 */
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
            stored.append(textOf(effort));
            sent.append(wireEffort(effort));
        }
        QCOMPARE(stored, QByteArrayList({"none", "low", "medium", "high", "xhigh"}));
        QCOMPARE(sent, QByteArrayList({"none", "low", "high", "xhigh", "max"}));
    }
};

QTEST_GUILESS_MAIN(ChatModelTest)
#include "ChatModelTest.moc"
