// What a turn costs the main thread, and with it the window: 1 MB of text and 2,000 tool updates within five seconds,
// in a library of 20 MB that is saved meanwhile.

#include "bench/Figures.h"
#include "bench/GeneratedLibrary.h"
#include "tests/TestWorkspace.h"

#include <thread>

static constexpr int frames = 300;
static constexpr int piecesInFrame = 80;
static constexpr int updatesInFrame = 7;
static const QString piece = "größer than owls, and\nmore of this text. ";

// Each tool call tells three times what it does, as the real agent's do.
static void emitFrame(Agent &agent, int frame)
{
    for (int i = 0; i < piecesInFrame; ++i)
        emit agent.text(piece);
    for (int i = 0; i < updatesInFrame; ++i) {
        const int update = frame * updatesInFrame + i;
        const QString call = "call_" + QString::number(update / 3);
        if (update % 3 == 2)
            emit agent.toolFinished(call);
        else
            emit agent.tool(call, update % 3 ? "src/pages/" + call + ".ts" : "read", {"src/pages/" + call + ".ts", {}});
    }
}

/// The milliseconds of each frame, in which the thread works as long as `frame(number)` takes.
template <class Frame>
static std::vector<double> play(Frame frame)
{
    std::vector<double> times;
    for (int number = 0; number < frames; ++number) {
        const double start = workingTime();
        frame(number);
        times.push_back(workingTime() - start);
        std::this_thread::sleep_for(std::chrono::milliseconds(16));
    }
    return times;
}

// The process behind the agent says nothing, because this program speaks for it.
static void silenceAgent()
{
    QFile program(qEnvironmentVariable("BRINDLARK_RESOURCES") + "/agent/node_modules/opencode-linux-x64/bin/opencode");
    program.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    if (!program.open(QFile::WriteOnly | QFile::Truncate) || !program.write("#!/bin/sh\nexec sleep 60\n"))
        qFatal("The agent can't be replaced.");
}

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    TestWorkspace test;
    silenceAgent();
    test.send("Hello");
    if (!QTest::qWaitFor([&] { return test.turn.agent() && test.library.isOpen(); }, 20'000))
        qFatal("The agent did not start.");
    test.library.change().threads += generatedLibrary(20).threads;
    application.processEvents();

    const std::vector<double> times = play([&](int frame) {
        if (frame % 100 == 50)
            test.library.saveSoon();
        emitFrame(*test.turn.agent(), frame);
        application.processEvents();
    });
    // Nothing but a text that grows and is copied once in each frame, as a view does that shows it.
    QString text;
    const std::vector<double> plain = play([&](int) {
        const QString shown = text;
        for (int i = 0; i < piecesInFrame; ++i)
            text += piece;
    });
    printFigure("turn: a frame", median(times), "ms", median(plain), atMost(5));
    printFigure(
        "turn: the slowest frame", *std::ranges::max_element(times), "ms", *std::ranges::max_element(plain), atMost(5));
}
