#include "engine/updates/UpdateSettings.h"

#include "base/JsonReader.h"
#include "base/Problem.h"

#include <QFile>

using namespace Qt::StringLiterals;

static bool isSecure(const QUrl &feed)
{
    const bool isLocal = feed.scheme() == u"http" && feed.host() == u"127.0.0.1";
    return feed.isValid() && !feed.host().isEmpty() && (feed.scheme() == u"https" || isLocal);
}

std::optional<UpdateSettings> UpdateSettings::read(const QString &path)
{
    QFile file(path);
    if (!file.exists())
        return std::nullopt;
    const Problem unusable(u"Updates are not set up correctly."_s);
    try {
        const auto settings = fromJson<UpdateSettings>(file.open(QFile::ReadOnly) ? file.readAll() : QByteArray());
        if (!isSecure(settings.feed) || settings.key.size() != 32)
            throw unusable;
        return settings;
    } catch (const JsonError &) {
        throw unusable;
    }
}
