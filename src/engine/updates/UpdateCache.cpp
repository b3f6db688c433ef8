#include "engine/updates/UpdateCache.h"

#include "platform/Crypto.h"
#include "platform/FileReplacement.h"

#include <QDir>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

static bool isPackageOf(const Release &release, const QString &path)
{
    QFile package(path);
    return package.size() == release.size && package.open(QFile::ReadOnly) &&
           Crypto::sha256(package).toHex() == release.sha256.toLatin1();
}

UpdateCache::UpdateCache()
    : m_folder(QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + u"/Brindlark/updates"_s)
{
}

QString UpdateCache::feedPath() const
{
    return m_folder + u"/feed.json"_s;
}

QString UpdateCache::packagePath() const
{
    return m_folder + u"/brindlark.deb"_s;
}

std::optional<Release> UpdateCache::verified(const UpdateSettings &settings) const
{
    try {
        if (QFile feed(feedPath()); feed.open(QFile::ReadOnly)) {
            const std::optional<Release> release = Release::offeredBy(feed.read(Release::mostFeedBytes), settings);
            if (release && isPackageOf(*release, packagePath()))
                return release;
        }
    } catch (const Problem &) {
        // Damaged, so it goes.
    }
    clear();
    return std::nullopt;
}

void UpdateCache::beginWith(const QByteArray &feed) const
{
    clear();
    QDir().mkpath(m_folder);
    FileReplacement file(feedPath());
    file.write(feed);
    file.commit();
}

void UpdateCache::clear() const
{
    QDir(m_folder).removeRecursively();
}
