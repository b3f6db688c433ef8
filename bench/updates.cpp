// Downloading and checking a package of 100 MB, from a server in another process.

#include "bench/LongestHold.h"
#include "bench/memory.h"
#include "bench/TimedTask.h"
#include "platform/NetworkHttp.h"
#include "tests/engine/updates/UpdateSource.h"

#include <QProcess>

static constexpr auto fileServer = R"js(
    const server = require('http').createServer((request, answer) =>
        require('fs').createReadStream('.' + request.url).pipe(answer));
    server.listen(0, '127.0.0.1', () => console.log(server.address().port));
)js";

static double megabytesOf(const QByteArray &word)
{
    return double(figureOfProcess("self", "status", word)) / 1024;
}

static void forgetPeakMemory()
{
    QFile marks("/proc/self/clear_refs");
    if (!marks.open(QFile::WriteOnly) || marks.write("5") != 1)
        qFatal("The peak of the memory can't be reset.");
}

static Task<> fetchUpdate(Updater *updater)
{
    const std::optional<Update> update = co_await updater->check();
    co_await updater->download(update.value());
}

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    UpdateSource source;
    source.package = QByteArray(100'000'000, 'p');
    source.folder.write("brindlark.deb", source.package);
    source.folder.write("feed.json", source.publisher.publish(source.payload()));
    source.package.clear();

    QProcess server;
    server.setWorkingDirectory(source.folder.path());
    server.start(Resources::node, {"-e", fileServer});
    server.waitForReadyRead();
    source.changeSettings({{"feed", "http://127.0.0.1:" + QString(server.readAll().trimmed()) + "/feed.json"}});

    NetworkHttp http;
    const std::unique_ptr<Updater> updater = Updater::create(http, source.files);
    // The program has used the network before.
    const TimedTask first(updater->check());

    forgetPeakMemory();
    const double memoryBefore = megabytesOf("VmRSS:");
    const LongestHold hold;
    const TimedTask fetching(fetchUpdate(updater.get()));
    if (!fetching.problem.isEmpty())
        qFatal("%s", qPrintable(fetching.problem));
    printFigure("updates, longest hold while 100 MB come", hold.value(), "ms", frameTime, atMost(frameTime));
    printFigure("updates, most memory added meanwhile", megabytesOf("VmHWM:") - memoryBefore, "MB", 100, atMost(10));

    const auto copyAndSum = [&] {
        QProcess::execute("sh",
            {"-c", "cd $0; cp brindlark.deb copy; sync copy; openssl sha256 -out sum copy", source.folder.path()});
    };
    const double yardstick = timeUntil(copyAndSum, [] { return true; });
    printFigure("updates, until ready, beside a copy and its sum", fetching.time, "ms", yardstick, std::nullopt);
    server.kill();
    server.waitForFinished();
}
