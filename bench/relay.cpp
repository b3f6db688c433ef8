// What the relay adds to a question and its answer, beside a plain copy of the same bytes through a loopback socket and
// a pipe, which is the way that they go. And what it costs the worker to seal them, beside the same work without
// sealing.

#include "engine/relay/Relay.h"
#include "bench/Figures.h"
#include "engine/backend/Backend.h"
#include "engine/inference/LocalTokens.h"
#include "engine/inference/Near.h"
#include "platform/agentAddress.h"
#include "platform/Settings.h"
#include "tests/TableHttp.h"

#include <QCoreApplication>
#include <QDir>
#include <QTemporaryDir>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace Qt::StringLiterals;
using Clock = std::chrono::steady_clock;

// qFatal() ends the whole process, from the sending thread too, so callers need no way back after
// a failure.
static void check(bool hasWorked)
{
    if (!hasWorked)
        qFatal("A socket or pipe of the benchmark failed.");
}

// The port must already be in network byte order. getsockname() gives it like that, and
// throughRelay() converts its own with htons().
static int connectedTo(in_port_t port)
{
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address{AF_INET, port, {::inet_addr(agentAddress)}, {}};
    check(::connect(socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0);
    return socket;
}

// write() may take less than it is offered, so the rest goes round again: of 100,000 bytes with
// 65,536 taken, 34,464 are left.
static void writeAll(int file, QByteArrayView bytes)
{
    while (!bytes.isEmpty()) {
        const ssize_t count = ::write(file, bytes.data(), bytes.size());
        check(count > 0);
        bytes = bytes.sliced(count);
    }
}

// Reads until the other end closes. The size doesn't limit anything: it only reserves the memory
// beforehand, so that growing the text doesn't weigh on the measured time.
static QByteArray readAll(int file, qsizetype size)
{
    QByteArray text, piece(64 * 1024, Qt::Uninitialized);
    text.reserve(size);
    for (ssize_t count; (count = ::read(file, piece.data(), piece.size())) > 0;)
        text += QByteArrayView(piece).first(count);
    return text;
}

// Writes to one end and reads from the other, and closes both. The sender needs its own thread,
// because a socket or pipe holds only so much: writing megabytes blocks until somebody reads.
static double copyThrough(int in, int out, const QByteArray &bytes)
{
    const Clock::time_point start = Clock::now();
    std::thread sender([&] {
        // Closing this end afterwards is what lets readAll() come to its end.
        writeAll(in, bytes);
        ::close(in);
    });
    readAll(out, bytes.size());
    // Taken before join(), so that winding up the thread isn't counted.
    const double time = millisecondsSince(start);
    sender.join();
    ::close(out);
    return time;
}

// One after the other: nothing unchecked may pass the relay, so it can't hand on what it hasn't read to the end.
static double plainCopy(const QByteArray &bytes)
{
    const int listener = ::socket(AF_INET, SOCK_STREAM, 0);
    check(::listen(listener, 1) == 0); // On a port that the system chooses.
    sockaddr_in address{};
    socklen_t size = sizeof address;
    check(::getsockname(listener, reinterpret_cast<sockaddr *>(&address), &size) == 0);
    // The system completes the connection from the listener's queue, so connect() returns before
    // accept() is called and one thread can do both.
    const int in = connectedTo(address.sin_port), out = ::accept(listener, nullptr, nullptr);
    ::close(listener);
    int pipe[2];
    check(::pipe(pipe) == 0);
    // A pipe is written at index 1 and read at index 0, hence the swapped order.
    return copyThrough(in, out, bytes) + copyThrough(pipe[1], pipe[0], bytes);
}

/// In milliseconds.
struct Times
{
    // From sending the last byte of the request until the moment at which the worker says it began
    // to arrive.
    double question;
    // From the moment at which the worker says it began to answer until the connection has been
    // read to its end.
    double answer;
    /// What the worker does to the question and to the pieces of a reply, without sealing and with it.
    double plainQuestion, sealedQuestion, plainPieces, sealedPieces;
};

static Times throughRelay(quint16 port, const QByteArray &request)
{
    const int socket = connectedTo(htons(port));
    // Everything but the last byte goes ahead. The relay can't have the whole question before that
    // byte, so the clock starts just before it is sent.
    writeAll(socket, QByteArrayView(request).chopped(1));
    const Clock::time_point sent = Clock::now();
    writeAll(socket, QByteArrayView(request).last(1));
    const QByteArray answer = readAll(socket, 11'000'000);
    const Clock::time_point received = Clock::now();
    ::close(socket);

    // The worker reads the same clock and says when the question began to arrive, and when it began to answer.
    const QList<QByteArray> words = answer.sliced(answer.indexOf("\r\n\r\n") + 4).left(200).split(' ');
    // A much shorter text would be an error or a reply cut off, and its times would mean nothing.
    check(answer.size() > 9'000'000);
    const auto timeOf = [](const QByteArray &word) {
        return Clock::time_point(std::chrono::nanoseconds(word.toLongLong()));
    };
    const auto milliseconds = [](Clock::duration time) {
        return std::chrono::duration<double, std::milli>(time).count();
    };
    // The worker gives durations in nanoseconds: 2500000 becomes 2.5 ms.
    const auto lasting = [](const QByteArray &word) { return word.toDouble() / 1'000'000; };
    // The order is a contract with the worker: two points in time, then four durations in the
    // order of the fields of Times. All six words must lie within the first 200 bytes of the body.
    return {milliseconds(timeOf(words[0]) - sent), milliseconds(received - timeOf(words[1])), lasting(words[2]),
        lasting(words[3]), lasting(words[4]), lasting(words[5])};
}

static QByteArray requestOf(qsizetype size, const Relay &relay)
{
    // A raw string, so its backslashes stay and are escapes of the JSON text around it. The line
    // has 60 bytes, so for 1 MB it is repeated 16,666 times, which makes 999,960 bytes.
    const QByteArray line = R"(    if (found == words.end())\n        return \"nothing\";\n)";
    const QByteArray body =
        R"({"model":"deepseek-v4-1-flash-1214","stream":true,"tools":[{}],"messages":[{"role":"user","content":")" +
        line.repeated(size / line.size()) + "\"}]}";
    // The length is counted from the finished body, so the byte that throughRelay() holds back
    // really is missing from the request.
    return "POST /v1/chat/completions HTTP/1.1\r\nAuthorization: Bearer " + relay.capability().toUtf8() +
           "\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" + body;
}

// Runs on the client's thread, with blocking calls, while the relay works in the event loop of the
// main thread.
static void measure(const Relay &relay, quint16 port)
{
    const QByteArray answer(10'000'000, 'x');
    // These gather the 18 runs of both sizes. The lists inside the loop start anew for each size.
    std::vector<double> answers, answerCopies, pieces, sealedPieces;
    for (const int megabytes : {1, 15}) {
        const QByteArray request = requestOf(megabytes * 1'000'000, relay);
        std::vector<double> questions, copies, plain, sealed;
        for (int run = 0; run < 9; ++run) {
            const Times times = throughRelay(port, request);
            questions.push_back(times.question);
            answers.push_back(times.answer);
            // The copies are made between the runs, so both sides meet the same state of the
            // machine.
            copies.push_back(plainCopy(request));
            answerCopies.push_back(plainCopy(answer));
            plain.push_back(times.plainQuestion);
            sealed.push_back(times.sealedQuestion);
            pieces.push_back(times.plainPieces);
            sealedPieces.push_back(times.sealedPieces);
        }
        const std::string name = "question of " + std::to_string(megabytes) + " MB";
        printFigure(name.c_str(), median(questions), "ms", median(copies), atMost(2 * median(copies)));
        // Sealing has no limit. Its figure is only printed beside the same work without it.
        printFigure(("sealing " + name).c_str(), median(sealed), "ms", median(plain), {});
    }
    printFigure("opening a reply of 10000 pieces", median(sealedPieces), "ms", median(pieces), {});
    printFigure("answer of 10 MB", median(answers), "ms", median(answerCopies), atMost(2 * median(answerCopies)));
}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    // Based on the current folder, so the benchmark has to be started from the one that holds
    // bench/.
    qputenv("BRINDLARK_RESOURCES", QDir::current().absoluteFilePath(u"bench/relay"_s).toUtf8());
    const QTemporaryDir folder;
    Settings settings(folder.filePath(u"settings"_s));
    TableHttp http;
    Backend backend(http, settings, QUrl());
    LocalTokens tokens;
    Near near(backend, tokens);
    Relay relay(near, {QUuid::createUuid(), u"account"_s});
    // Connected before start(), so that a failure there is heard too. Otherwise the client might
    // wait for an answer that never comes.
    QObject::connect(&relay, &Relay::failed, [](const QString &sentence) { qFatal("%s", qPrintable(sentence)); });
    const quint16 port = relay.start();
    // Blocking reads on the main thread would stop the event loop that has to serve them. As
    // measure() needs that loop for its answers, quit() can't come before exec() runs.
    std::thread client([&] {
        measure(relay, port);
        application.quit();
    });
    application.exec();
    // The client uses the relay and the application, so it must have ended before they are
    // destroyed.
    client.join();
}
