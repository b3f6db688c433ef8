#include "platform/FileReplacement.h"

#include "base/Problem.h"
#include "platform/Descriptor.h"
#include "platform/Paths.h"
#include "platform/writeWhole.h"

#include <QFileInfo>

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

static void mustBeWritten(bool succeeded)
{
    if (!succeeded)
        throw Problem(qt_error_string(errno));
}

// A link stays one: what it leads to is replaced.
FileReplacement::FileReplacement(const QString &path) : m_path(Paths::canonical(path)), m_file(m_path + ".new")
{
    m_file.remove();
    const auto onlyForTheUser = QFile::ReadOwner | QFile::WriteOwner;
    if (!m_file.open(QFile::WriteOnly | QFile::Unbuffered, onlyForTheUser))
        throw Problem(m_file.errorString());
}

FileReplacement::~FileReplacement()
{
    // By its name: m_file.remove() leaves the file where closing it fails, as on a full network drive.
    QFile::remove(m_file.fileName());
}

void FileReplacement::write(const QByteArray &bytes)
{
    if (!writeWhole(m_file, bytes))
        throw Problem(m_file.errorString());
}

void FileReplacement::commit()
{
    mustBeWritten(fsync(m_file.handle()) == 0);
    mustBeWritten(rename(QFile::encodeName(m_file.fileName()).constData(), QFile::encodeName(m_path).constData()) == 0);
    // The new name counts only once its folder is on disk as well.
    const Descriptor folder(
        open(QFile::encodeName(QFileInfo(m_path).path()).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    // Some file systems keep no folders that could be written, and say that the call is invalid.
    mustBeWritten(folder.isOpen() && (fsync(folder.number()) == 0 || errno == EINVAL));
}
