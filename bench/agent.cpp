// Taking the agent's output apart while a command floods it, beside a plain parser that does nothing with what it
// reads.

#include "bench/Figures.h"
#include "engine/agent/AgentReader.h"

using Clock = std::chrono::steady_clock;

// The agent sends the last 30 KB of the output again with each piece.
static QByteArray flood()
{
    const QByteArray output =
        QByteArray(R"(  \"src/main.tsx:12:5\" warning: \u001b[33munused\u001b[0m value\n)").repeated(500);
    const QByteArray line = R"({"jsonrpc":"2.0","method":"session/update","params":{"sessionId":"ses_1","update":)"
                            R"({"sessionUpdate":"tool_call_update","toolCallId":"a","title":"make","kind":"execute",)"
                            R"("status":"in_progress","locations":[{"path":"/p"}],"rawInput":{"command":"make"},)"
                            R"("content":[{"type":"content","content":{"type":"text","text":")" +
                            output + "\"}}]}}}\n";
    return line.repeated(3'000);
}

static double takeApart(const QByteArray &bytes)
{
    static constexpr qsizetype pipe = 64 * 1024;
    AgentReader reader("/p");
    const Clock::time_point start = Clock::now();
    for (qsizetype i = 0; i < bytes.size(); i += pipe)
        reader.read(QByteArray::fromRawData(bytes.constData() + i, std::min(pipe, bytes.size() - i)));
    return millisecondsSince(start);
}

static double parse(const QByteArray &bytes)
{
    simdjson::dom::parser parser;
    const Clock::time_point start = Clock::now();
    qsizetype begin = 0;
    for (qsizetype end; (end = bytes.indexOf('\n', begin)) >= 0; begin = end + 1) {
        if (parser.parse(bytes.constData() + begin, end - begin).error())
            qFatal("The benchmark's messages are no JSON.");
    }
    return millisecondsSince(start);
}

int main()
{
    const QByteArray bytes = flood();
    std::vector<double> times, plain;
    for (int run = 0; run < 5; ++run) {
        times.push_back(takeApart(bytes));
        plain.push_back(parse(bytes));
    }
    const double megabytes = double(bytes.size()) / 1'000'000;
    printFigure("agent: flood of output", median(times) / megabytes * 100, "ms for 100 MB",
        median(plain) / megabytes * 100, std::nullopt);
}
