#include "engine/updates/Updater.h"

#include "base/inBackground.h"
#include "base/tidyingAfterFailure.h"
#include "platform/FileReplacement.h"
#include "platform/Http.h"
#include "platform/ProgramRun.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static HttpRequest requestFor(const QUrl &url, qint64 mostBytes)
{
    return {.url = url,
        // Qt would name the user's language, and unpack what a server calls compressed.
        .headers = {{"Accept-Language", "*"}, {"Accept-Encoding", "identity"}, {"Cache-Control", "no-cache"}},
        .limit = 30s,
        .mostBytes = mostBytes,
        .wantsBody = [](const HttpReply &head) { return head.status == 200; }};
}

static Task<HttpReply> answerTo(Http &http, HttpRequest request)
{
    try {
        co_return co_await http.send(std::move(request));
    } catch (const HttpReplyTooLong &) {
        throw UnverifiedUpdate();
    }
}

// The system's own reason says nothing about what was being written.
template <class Function, class... Values>
static Task<> saving(Function function, Values... values)
{
    try {
        co_await inBackground(function, values...);
    } catch (const Problem &problem) {
        throw Problem(u"Couldn’t save the update: %1"_s.arg(problem.sentence()));
    }
}

std::unique_ptr<Updater> Updater::create(Http &http, const Files &files)
{
    const std::optional<UpdateSettings> settings = UpdateSettings::read(files.settings);
    return std::unique_ptr<Updater>(settings ? new Updater(http, files, *settings) : nullptr);
}

Updater::Updater(Http &http, const Files &files, const UpdateSettings &settings)
    : m_http(http)
    , m_files(files)
    , m_settings(settings)
{
}

Task<std::optional<Update>> Updater::check()
{
    const std::optional<Release> kept = co_await inBackground(&UpdateCache::verified, m_cache, m_settings);
    QByteArray feed;
    std::optional<Release> offered = kept;
    try {
        feed = co_await fetchFeed();
        offered = Release::offeredBy(feed, m_settings);
    } catch (const Problem &) {
        // A downloaded update needs no server.
        if (!kept)
            throw;
    }
    if (offered)
        co_return Update{*offered, offered == kept ? QByteArray() : feed};
    // The publisher may have withdrawn it.
    co_await inBackground(&UpdateCache::clear, m_cache);
    co_return std::nullopt;
}

Task<QByteArray> Updater::fetchFeed()
{
    const HttpReply reply = co_await answerTo(m_http, requestFor(m_settings.feed, Release::mostFeedBytes));
    if (reply.status != 200)
        throw Problem(u"Couldn’t check for updates."_s);
    co_return reply.body;
}

Task<> Updater::download(Update update)
{
    co_await saving(&UpdateCache::beginWith, m_cache, update.feed);
    co_await tidyingAfterFailure(fetchPackage(update.release), inBackground(&UpdateCache::clear, m_cache));
    const std::optional<Release> kept = co_await inBackground(&UpdateCache::verified, m_cache, m_settings);
    if (kept != update.release)
        throw UnverifiedUpdate();
}

Task<> Updater::fetchPackage(Release release)
{
    const auto file = std::make_shared<FileReplacement>(m_cache.packagePath());
    HttpRequest request = requestFor(m_settings.feed.resolved(QUrl(release.file)), release.size);
    request.receiver = [file](const QByteArray &piece) { return saving(&FileReplacement::write, file, piece); };
    const HttpReply reply = co_await answerTo(m_http, std::move(request));
    if (reply.status != 200)
        throw Problem(u"Couldn’t download the update."_s);
    co_await saving(&FileReplacement::commit, file);
}

Task<bool> Updater::install(Release release)
{
    // By an earlier call, another user or apt.
    const std::optional<UpdateSettings> installed = UpdateSettings::read(m_files.settings);
    if (installed && !installed->isOlderThan(release.version))
        co_return true;

    static constexpr int dismissed = 126;
    const Program pkexec{
        m_files.pkexec, {"--disable-internal-agent", QFile::encodeName(Resources::helper(u"update/brindlark-update"_s)),
                            QFile::encodeName(m_cache.feedPath()), QFile::encodeName(m_cache.packagePath())}};
    ProgramRun run(pkexec, {.mustFinish = true});
    const ProgramResult result = co_await run.result();
    if (result.end.exitCode == dismissed)
        co_return false;
    if (!result.end.isSuccess())
        throw Problem(u"Couldn’t install the update."_s);
    co_return true;
}
