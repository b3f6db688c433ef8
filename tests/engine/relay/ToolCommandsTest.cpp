/*
 * Runs the command-line tools as processes of their own and checks how the relay's answer becomes
 * output, error text and exit code. ship() and checkPage() echo the request, so the output also
 * shows what the tool sent. The relay must be started first, as the tools get its port from their
 * environment.
 */
#include "engine/relay/Relay.h"

#include "platform/Resources.h"

#include <QProcess>
#include <QSignalSpy>
#include <QTest>

using namespace Qt::StringLiterals;

/// The commands with which the agent asks us for what it can't do itself.
class ToolCommandsTest : public QObject
{
    Q_OBJECT

    struct NoModels final : ModelService
    {
        Task<ModelReply> send(ModelRequest) override { co_return {}; }
    };

    static Task<QString> ship(QByteArray request)
    {
        if (request.contains("push"))
            throw Problem(u"The user said no."_s);
        co_return "Shipped " + QString::fromUtf8(request);
    }
    // Trimmed, so a line end that comes with the request doesn't matter.
    static Task<QString> checkPage(QByteArray request) { co_return "Page " + QString::fromUtf8(request).trimmed(); }

private slots:
    void bringTheAnswer_data()
    {
        QTest::addColumn<QString>("command");
        QTest::addColumn<QStringList>("arguments");
        QTest::addColumn<QByteArray>("output");
        QTest::addColumn<QByteArray>("error");
        QTest::newRow("ship") << "brindlark-ship" << QStringList{"{\"message\": \"Größe\"}"}
                              << QByteArray("Shipped {\"message\": \"Größe\"}\n") << QByteArray();
        // The refusal goes to the error output, and only a line end is left for the normal one.
        QTest::newRow("refused") << "brindlark-ship" << QStringList{"{\"action\": \"push\"}"} << QByteArray("\n")
                                 << QByteArray("The user said no.");
        // Without arguments the tool sends an empty list.
        QTest::newRow("look at the page")
            << "brindlark-browser" << QStringList() << QByteArray("Page []\n") << QByteArray();
    }
    void bringTheAnswer()
    {
        QFETCH(QString, command);
        QFETCH(QStringList, arguments);
        QFETCH(QByteArray, output);
        QFETCH(QByteArray, error);
        NoModels models;
        Relay relay(models, {});
        relay.ship = &ship;
        relay.checkPage = &checkPage;
        relay.start();
        QProcess process;
        // Replaces the whole environment, so the tool sees nothing but these three variables.
        process.setEnvironment({"PATH=/usr/bin:/bin", "MORVIK_CHECK_PORT=" + QString::number(relay.commandPort()),
            "MORVIK_CHECK_KEY=" + relay.commandKey()});
        process.start(Resources::file("tools/" + command), arguments);
        // The spy keeps the event loop turning, and the relay needs it to answer. A blocking wait
        // for the process would leave both waiting for each other.
        QVERIFY(QSignalSpy(&process, &QProcess::finished).wait());
        QCOMPARE(process.readAllStandardOutput(), output);
        QCOMPARE(process.readAllStandardError(), error);
        QCOMPARE(process.exitCode(), error.isEmpty() ? 0 : 1);
    }
};

QTEST_GUILESS_MAIN(ToolCommandsTest)
#include "ToolCommandsTest.moc"
