#include "engine/agent/AgentSpeech.h"

#include <QTest>

class AgentSpeechTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsTheSummaryForTheAgent()
    {
        const QList<AgentText> said{{"#", "a"}, {"# First", "a"}, {" step", "a"}, {"#", "b"}, {"# Objective", "b"},
            {"", "b"}, {"## Done", "c"}, {"#", "c"}};
        AgentSpeech speech;
        // The model writes it before the agent has repeated all that came earlier.
        speech.skip("## Objective");
        QString read;
        for (const AgentText &text : said)
            read += speech.take(text);
        QCOMPARE(read, "## First step\n\n## Done#");
        speech.begin();
        QCOMPARE(speech.take({"Again", "d"}), "Again");
    }
};

QTEST_GUILESS_MAIN(AgentSpeechTest)
#include "AgentSpeechTest.moc"
