#include "platform/ScratchFolder.h"

#include "base/Problem.h"

#include <QDir>
#include <QFile>
#include <QUuid>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

using namespace Qt::StringLiterals;

ScratchFolder::ScratchFolder()
{
    const QString name = u"/morvik-"_s + QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper();
    const QString path = QDir(QDir::tempPath()).canonicalPath() + name;
    if (mkdir(QFile::encodeName(path).constData(), 0700) != 0)
        throw Problem(u"Could not create a temporary folder."_s);
    m_path = path;
    // Sandbox::tidying() removes the folders that nobody holds.
    m_lock = Descriptor(open(QFile::encodeName(path).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    flock(m_lock.number(), LOCK_SH);
}

ScratchFolder::~ScratchFolder()
{
    if (!m_isHandedOver)
        QDir(m_path).removeRecursively();
}
