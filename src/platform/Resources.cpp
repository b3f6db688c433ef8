#include "platform/Resources.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

static QString firstWith(const QString &name, const QStringList &folders)
{
    QString path;
    for (const QString &folder : folders) {
        // Somebody who can't see the program's own folder must find it as well.
        path = QDir::cleanPath(folder + u'/' + name);
        if (QFileInfo::exists(path))
            break;
    }
    return path;
}

// The installed folders are found from the program itself, so that a package can be unpacked anywhere. Those of the
// build come last: a program that was built and installed on one computer uses what is installed.
static QStringList searchPath(const QString &installed, const QStringList &built)
{
    const QString chosen = qEnvironmentVariable("BRINDLARK_RESOURCES");
    return (chosen.isEmpty() ? QStringList() : QStringList(chosen)) +
           QStringList(QCoreApplication::applicationDirPath() + installed) + built;
}

QString Resources::file(const QString &name)
{
    return firstWith(name,
        searchPath(u"/../share/brindlark"_s, {QStringLiteral(BUILT_RESOURCES), QStringLiteral(SOURCE_RESOURCES)}));
}

QString Resources::helper(const QString &name)
{
    return firstWith(name, searchPath(u"/../libexec/brindlark"_s, {QStringLiteral(BUILT_HELPERS)}));
}
