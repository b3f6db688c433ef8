#include "engine/updates/Release.h"

#include "base/JsonReader.h"
#include "engine/updates/UpdateSettings.h"
#include "platform/signedPayload.h"

#include <QFile>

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

// The system may have been upgraded since the program was installed.
static QString runningDebian()
{
    QFile file(u"/etc/debian_version"_s);
    return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readLine()).section('.', 0, 0).trimmed() : QString();
}

std::optional<Release> Release::offeredBy(const QByteArray &feed, const UpdateSettings &settings)
{
    static const QRegularExpression fileName(QRegularExpression::anchoredPattern(u"\\w[\\w.+~-]*"_s));
    const Release release = signedRelease(feed, settings.key);
    if (release.package != u"brindlark")
        throw UnverifiedUpdate();
    if (!settings.isOlderThan(release.version))
        return std::nullopt;
    const QString debian = release.version.section(u"+deb"_s, 1);
    if (!debian.isEmpty() && debian != runningDebian())
        throw Problem(u"The new version is for Debian %1."_s.arg(debian));
    if (release.architecture != settings.architecture || !fileName.match(release.file).hasMatch())
        throw UnverifiedUpdate();
    return release;
}
