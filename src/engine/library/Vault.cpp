#include "engine/library/Vault.h"

#include "base/JsonReader.h"
#include "base/Problem.h"
#include "base/reserveHeap.h"
#include "base/useLargePages.h"
#include "platform/Crypto.h"
#include "platform/KeyStore.h"

#include <QDir>
#include <QFile>
#include <QStandardPaths>

#include <cerrno>
#include <sys/stat.h>

using namespace Qt::StringLiterals;

static constexpr int keySize = 32;
static const QString fileName = u"/library.sealed"_s;

QString Vault::folder()
{
    const QDir data(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
    const QString former = data.filePath(u"Morvikhub Mac"_s);
    if (QFile::exists(former + fileName))
        return former;
    const QString folder = data.filePath(u"Brindlark Mac"_s);
    if (!QFile::exists(folder)) {
        QDir().mkpath(folder);
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    return folder;
}

static std::optional<QByteArray> storedKey(KeyStore &keys)
{
    const Problem locked(u"Unlock your keyring to access Brindlark."_s);
    try {
        const std::optional<QByteArray> key = keys.key();
        if (key && key->size() != keySize)
            throw locked;
        return key;
    } catch (const Problem &) {
        throw locked;
    }
}

static QByteArray newKey(KeyStore &keys)
{
    const QByteArray key = Crypto::randomBytes(keySize);
    try {
        keys.keep(key);
    } catch (const Problem &) {
        throw Problem(u"Could not store the encryption key."_s);
    }
    return key;
}

Vault Vault::open(KeyStore &keys)
{
    const QString path = folder();
    // Its file would seem to be missing while a link leads to a disk that isn't there. An empty library would begin,
    // and replace the user's once the disk is back.
    struct stat found;
    if (stat(QFile::encodeName(path).constData(), &found) != 0)
        throw Problem(u"Couldn't open history. "_s + qt_error_string(errno));
    Vault vault{path + fileName, {}};
    if (const std::optional<QByteArray> key = storedKey(keys))
        vault.key = *key;
    else if (vault.hasFile())
        throw Problem(u"Unlock your keyring to access Brindlark."_s);
    else
        vault.key = newKey(keys);
    // Last, because the user may have taken an hour to unlock the keyring.
    vault.isNew = !vault.hasFile();
    return vault;
}

bool Vault::hasFile() const
{
    struct stat found;
    return lstat(QFile::encodeName(file).constData(), &found) == 0 || errno != ENOENT;
}

// Nothing when the disk refuses.
static QByteArray content(const QString &path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return {};
    QByteArray bytes(file.size(), Qt::Uninitialized);
    useLargePages(bytes.constData(), std::size_t(bytes.size()));
    return file.read(bytes.data(), bytes.size()) == bytes.size() ? bytes : QByteArray();
}

Library Vault::load() const
{
    if (!hasFile())
        return {};
    try {
        if (std::optional<QByteArray> json = Crypto::open(content(file), key)) {
            // Twice its size for the texts as UTF-16, and once for the records.
            reserveHeap(3 * json->size());
            return fromJson<Library>(std::move(*json));
        }
    } catch (const JsonError &) {
    }
    throw Problem(u"Couldn't open history. The file was left unchanged."_s);
}
