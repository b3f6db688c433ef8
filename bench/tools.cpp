// How long the model waits for a search in a long history and for the first page of a large or hostile document, and
// what that costs the main thread.

#include "base/inBackground.h"
#include "base/Scope.h"
#include "bench/Figures.h"
#include "engine/tools/chatMatches.h"
#include "engine/tools/DocumentRequest.h"
#include "tests/HttpsServer.h"

#include <QCoreApplication>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {
struct Times
{
    double whole;
    double mainThread;
};

struct Failures final : ProblemListener
{
    void hear(const Problem &problem) override { qFatal("%s", problem.what()); }
};
}

static Task<> finish(Task<QString> work, QEventLoop *loop)
{
    co_await work;
    loop->quit();
}

// Not resultOf(), whose looking and sleeping would be measured too.
static Times timesOf(const std::function<Task<QString>()> &work)
{
    std::vector<double> whole, mainThread;
    for (int i = 0; i < 5; ++i) {
        const auto start = std::chrono::steady_clock::now();
        const double worked = workingTime();
        QEventLoop loop;
        Failures failures;
        Scope scope(failures);
        scope.start(finish(work(), &loop));
        loop.exec();
        whole.push_back(millisecondsSince(start));
        mainThread.push_back(workingTime() - worked);
    }
    return {median(whole), median(mainThread)};
}

static void print(const QByteArray &name, Times times, double yardstick, double aim)
{
    printFigure(name, times.whole, "ms", yardstick, atMost(aim));
    printFigure(name + ", main thread", times.mainThread, "ms", frameTime, atMost(frameTime));
}

// 2,000 chats of ten messages of 1,000 characters. Each reply has a tool call in its middle.
static Library longHistory()
{
    Library library;
    for (int i = 0; i < 2'000; ++i) {
        ThreadInfo &chat = library.threads.emplaceBack();
        for (int line = 0; line < 10; ++line) {
            const QString text = u"The Café is größer than %1 barn owls. "_s.arg(i).repeated(30).first(1'000);
            chat.lines.append({.user = line % 2 == 0, .text = text});
            if (!chat.lines.last().user)
                chat.lines.last().steps.append({.id = u"call"_s, .offset = 500, .title = u"read"_s});
        }
    }
    return library;
}

static void measureSearch()
{
    const Library library = longHistory();
    const QString word = u"nowhere"_s;
    const auto start = std::chrono::steady_clock::now();
    for (const ThreadInfo &chat : library.threads) {
        for (const Line &line : chat.lines) {
            if (QString(line.text).contains(word))
                qFatal("The word occurs.");
        }
    }
    const double plain = millisecondsSince(start);
    const auto search = [&] { return inBackground(&searchEarlierChats, library, std::optional<QUrl>(), word); };
    print("search of 20 million characters", timesOf(search), plain, 300);
}

static void measurePage(const QByteArray &name, const QByteArray &piece)
{
    const QByteArray body = piece.repeated(3'000'000 / piece.size());
    const auto start = std::chrono::steady_clock::now();
    const QString decoded = QString::fromUtf8(body);
    const double plain = millisecondsSince(start);

    // The server has a thread of its own, so that its work doesn't count as the window's.
    QThread thread;
    auto *server = new HttpsServer("HTTP/1.1 200 OK\r\nContent-Type: text/html\r\n\r\n" + body);
    NetworkHttp http(server->ownCertificate());
    const QUrl url = server->address();
    server->moveToThread(&thread);
    QObject::connect(&thread, &QThread::finished, server, &QObject::deleteLater);
    thread.start();
    print(
        "first page of 3 MB of " + name, timesOf([&] { return DocumentRequest::fetch(&http, url, 0); }), plain, 1'000);
    thread.quit();
    thread.wait();
}

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    measureSearch();
    measurePage("unclosed <svg>", "<svg>");
    measurePage("< alone", "<");
    measurePage("ordinary HTML",
        "<h2 id=\"owls\">Owls</h2>\n<p>The <a href=\"/barn\">barn owl</a> hunts at night &amp; sleeps by day.</p>\n"
        "<script>count('owls');</script>\n<pre><code>if (mice &gt; 0) hunt();</code></pre>\n");
}
