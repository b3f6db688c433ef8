/*
 * Takes the type, permissions and content hash of each path, in the order of the paths, so that
 * two lists can be compared entry by entry. A missing file is an empty entry, not a failure, which
 * lets a deletion be confirmed like any other change.
 */
#include "engine/shipping/Fingerprint.h"

#include "base/Cell.h"
#include "platform/Crypto.h"
#include "platform/openInside.h"

#include <QDir>

#include <sys/stat.h>

using namespace Qt::StringLiterals;

static std::optional<Fingerprint> fingerprintOf(const QString &path, const QString &folder)
{
    try {
        const std::unique_ptr<QFile> file = openInside(folder, path);
        struct stat status = {};
        // Asks the open file and not the path, so that mode and hash belong to the same file even
        // when the path is replaced meanwhile.
        fstat(file->handle(), &status);
        return Fingerprint{status.st_mode, Crypto::sha256(*file)};
    } catch (const NotOpened &failure) {
        if (failure.reason == NotOpened::Reason::missing)
            return std::nullopt;
        if (failure.reason == NotOpened::Reason::beyondLink) {
            if (const std::optional<QByteArray> target = linkInside(folder, path))
                return Fingerprint{S_IFLNK, Crypto::sha256(*target)};
            // The link has replaced a folder, and with it this file.
            return std::nullopt;
        }
        const QString sentence = failure.reason == NotOpened::Reason::notRegular
                                     ? u"Only regular files can be committed through chat: %1"_s
                                     : u"Could not verify the selected file: %1"_s;
        throw Problem(sentence.arg(nameInSentence(path)));
    }
}

QList<std::optional<Fingerprint>> Fingerprint::of(const QStringList &paths, const QString &folder)
{
    // Checked first, since the files of a folder that can't be opened might otherwise pass for
    // deleted ones.
    if (!QDir(folder).isReadable())
        throw Problem(u"Could not open the project folder."_s);
    QList<std::optional<Fingerprint>> fingerprints;
    for (const QString &path : paths)
        fingerprints += fingerprintOf(path, folder);
    return fingerprints;
}
