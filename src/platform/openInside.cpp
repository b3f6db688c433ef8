#include "platform/openInside.h"

#include "base/inBackground.h"

#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

// The caller reads errno after a failure.
static int openBelow(const QString &folder, const QByteArray &relativePath)
{
    const int root = open(QFile::encodeName(folder).constData(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    if (root < 0)
        return root;
    open_how how{};
    // Without O_NONBLOCK a named pipe would hold up the caller until somebody writes to it.
    how.flags = O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOCTTY;
    how.resolve = RESOLVE_BENEATH | RESOLVE_NO_SYMLINKS;
    const long file = syscall(SYS_openat2, root, relativePath.constData(), &how, sizeof how);
    const int failure = errno;
    close(root);
    errno = failure;
    return int(file);
}

std::unique_ptr<QFile> openInside(const QString &folder, const QString &relativePath)
{
    return openInside(folder, QFile::encodeName(relativePath));
}

std::unique_ptr<QFile> openInside(const QString &folder, const QByteArray &relativePath)
{
    endIfUnwanted();
    const int descriptor = openBelow(folder, relativePath);
    if (const int error = errno; descriptor < 0) {
        // ENOTDIR: a file has taken the place of a folder on the way.
        const bool isMissing = error == ENOENT || error == ENOTDIR;
        throw NotOpened(QString::fromLocal8Bit(std::strerror(error)) + u'.',
            isMissing ? NotOpened::Reason::missing : NotOpened::Reason::other);
    }
    auto file = std::make_unique<QFile>();
    file->open(descriptor, QIODevice::ReadOnly, QFileDevice::AutoCloseHandle);
    struct stat status{};
    if (fstat(descriptor, &status) != 0 || !S_ISREG(status.st_mode))
        throw NotOpened(QStringLiteral("This is no regular file."), NotOpened::Reason::notRegular);
    return file;
}
