#pragma once

#include <QFile>

/// New content for a file. Whatever happens on the way, the file holds either the old content or the new one.
///
/// One replacement of a file at a time: what an interrupted one has left behind is written over.
class FileReplacement
{
public:
    /// Like all others here it throws a Problem when the disk refuses.
    explicit FileReplacement(const QString &path);
    /// Without a commit() the file stays as it was.
    ~FileReplacement();

    void write(const QByteArray &bytes);
    /// Returns once the new content is safe on disk and has replaced the old one.
    void commit();

private:
    QString m_path;
    QFile m_file;
};
