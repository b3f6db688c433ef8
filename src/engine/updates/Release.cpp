#include "engine/updates/Release.h"

#include "base/JsonReader.h"
#include "engine/updates/UpdateSettings.h"
#include "platform/signedPayload.h"

using namespace Qt::StringLiterals;

static Release signedRelease(const QByteArray &feed, const QByteArray &key)
{
    const std::optional<QByteArray> payload = signedPayload(feed, key);
    if (!payload)
        throw UnverifiedUpdate();
    try {
        return fromJson<Release>(*payload);
    } catch (const JsonError &) {
        throw UnverifiedUpdate();
    }
}

std::optional<Release> Release::offeredBy(const QByteArray &feed, const UpdateSettings &settings)
{
    static const QRegularExpression fileName(QRegularExpression::anchoredPattern(u"\\w[\\w.+~-]*"_s));
    const Release release = signedRelease(feed, settings.key);
    if (release.package != u"brindlark")
        throw UnverifiedUpdate();
    if (!settings.isOlderThan(release.version))
        return std::nullopt;
    if (release.architecture != settings.architecture || !fileName.match(release.file).hasMatch())
        throw UnverifiedUpdate();
    return release;
}
