#pragma once

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>

/// A folder that is gone after the test.
class TestFolder
{
public:
    /// By its real path.
    QString path() const { return QFileInfo(m_folder.path()).canonicalFilePath(); }
    QString path(const QString &relativePath) const { return path() + '/' + relativePath; }

    /// Also makes the folders on the way. Gives the absolute path.
    QString write(const QString &relativePath, const QByteArray &content = "x") const
    {
        const QString name = path(relativePath);
        QDir().mkpath(QFileInfo(name).path());
        QFile file(name);
        if (!file.open(QFile::WriteOnly) || file.write(content) != content.size())
            qFatal("%s can't be written.", qPrintable(name));
        return name;
    }

    QByteArray read(const QString &relativePath) const
    {
        QFile file(path(relativePath));
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }

private:
    QTemporaryDir m_folder;
};
