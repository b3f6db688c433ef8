#include "platform/openInside.h"

#include "base/inBackground.h"

#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <cstring>

// The caller reads errno after a failure.
static int openBelow(const QString &folder, const QByteArray &relativePath, int flags)
{
    const int root = open(QFile::encodeName(folder).constData(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    if (root < 0)
        return root;
    open_how how{};
    how.flags = std::uint64_t(flags | O_CLOEXEC);
    how.resolve = RESOLVE_BENEATH | RESOLVE_NO_SYMLINKS;
    const long file = syscall(SYS_openat2, root, relativePath.constData(), &how, sizeof how);
    const int failure = errno;
    close(root);
    errno = failure;
    return int(file);
}

static NotOpened::Reason reasonOf(int error)
{
    switch (error) {
    case ENOENT:
    case ENOTDIR: // A file has taken the place of a folder on the way.
        return NotOpened::Reason::missing;
    case ELOOP:
        return NotOpened::Reason::beyondLink;
    default:
        return NotOpened::Reason::other;
    }
}

std::unique_ptr<QFile> openInside(const QString &folder, const QString &relativePath)
{
    return openInside(folder, QFile::encodeName(relativePath));
}

std::unique_ptr<QFile> openInside(const QString &folder, const QByteArray &relativePath)
{
    endIfUnwanted();
    // Without O_NONBLOCK a named pipe would hold up the caller until somebody writes to it.
    const int descriptor = openBelow(folder, relativePath, O_RDONLY | O_NONBLOCK | O_NOCTTY);
    if (const int error = errno; descriptor < 0)
        throw NotOpened(QString::fromLocal8Bit(std::strerror(error)) + u'.', reasonOf(error));
    auto file = std::make_unique<QFile>();
    file->open(descriptor, QIODevice::ReadOnly, QFileDevice::AutoCloseHandle);
    struct stat status{};
    if (fstat(descriptor, &status) != 0 || !S_ISREG(status.st_mode))
        throw NotOpened(QStringLiteral("This is no regular file."), NotOpened::Reason::notRegular);
    return file;
}

std::optional<QByteArray> linkInside(const QString &folder, const QString &relativePath)
{
    const int link = openBelow(folder, QFile::encodeName(relativePath), O_PATH | O_NOFOLLOW);
    if (link < 0)
        return std::nullopt;
    QByteArray target(PATH_MAX, Qt::Uninitialized);
    const ssize_t size = readlinkat(link, "", target.data(), size_t(target.size()));
    close(link);
    if (size < 0)
        return std::nullopt;
    target.truncate(size);
    return target;
}
