#include "engine/prompts/PromptCatalog.h"

#include "base/inBackground.h"
#include "base/Problem.h"
#include "base/Timing.h"
#include "engine/backend/Backend.h"
#include "platform/FileReplacement.h"

#include <QDir>
#include <QStandardPaths>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

QString PromptCatalog::standardCacheFile()
{
    const QDir data(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
    return data.filePath(u"Brindlark/prompts-v1.json"_s);
}

static void keep(const QString &path, const QByteArray &published)
{
    QDir().mkpath(QFileInfo(path).path());
    FileReplacement file(path);
    file.write(published);
    file.commit();
}

PromptCatalog::PromptCatalog(Http &http, const Backend &backend, const QByteArray &publicKey, const QString &cacheFile)
    : m_http(http)
    , m_backend(backend)
    , m_publicKey(publicKey)
    , m_cacheFile(cacheFile)
{
    QFile cache(cacheFile);
    if (!cache.open(QFile::ReadOnly))
        return;
    const QByteArray published = cache.read(PromptRelease::mostBytes + 1);
    const auto release = PromptRelease::read(published, publicKey, QDateTime::currentSecsSinceEpoch());
    if (release && release->prompts.version > PromptSet::builtIn().version)
        m_latest = release;
}

PromptSet PromptCatalog::promptsFor(const QUuid &conversation, qint64 now)
{
    if (!m_conversations.contains(conversation)) {
        const bool isCurrent = m_latest && now < m_latest->expires;
        m_conversations[conversation] = isCurrent ? m_latest->prompts : PromptSet::builtIn();
    }
    return m_conversations[conversation];
}

Task<> PromptCatalog::run(QString token)
{
    while (!token.isEmpty()) {
        co_await refresh(token);
        co_await delay(15min);
    }
}

Task<> PromptCatalog::refresh(QString token)
{
    HttpRequest request = m_backend.request("GET", u"prompts/v1"_s, token);
    request.limit = 12s;
    request.mostBytes = PromptRelease::mostBytes;
    if (request.url.scheme() != u"https")
        co_return;
    try {
        const HttpReply reply = co_await m_http.send(std::move(request));
        if (reply.status == 200)
            co_await adopt(reply.body);
    } catch (const Problem &) {
        // The next look comes soon enough.
    }
}

Task<> PromptCatalog::adopt(QByteArray published)
{
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    const auto release = PromptRelease::read(published, m_publicKey, now);
    const int version = m_latest ? m_latest->prompts.version : PromptSet::builtIn().version;
    if (!release || now >= release->expires || release->prompts.version <= version)
        co_return;
    // One that can't be kept is not used either, or the next start would go back to an older one.
    co_await inBackground(&keep, m_cacheFile, published);
    m_latest = release;
}
