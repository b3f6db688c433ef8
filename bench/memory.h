#pragma once

#include <QCoreApplication>
#include <QDir>
#include <QFile>

/// The number after a word in a file of /proc.
inline qint64 figureOfProcess(const QString &process, const QString &fileName, const QByteArray &word)
{
    QFile file("/proc/" + process + '/' + fileName);
    const QByteArrayList words = file.open(QFile::ReadOnly) ? file.readAll().simplified().split(' ') : QByteArrayList();
    return words.contains(word) ? words.value(words.indexOf(word) + 1).toLongLong() : 0;
}

/// The megabytes that this process and all that it has started hold. Code and other files don't count, because their
/// share depends on what else runs.
inline double megabytesHeld()
{
    qint64 kilobytes = 0;
    for (const QString &process : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
        qint64 ancestor = process.toLongLong();
        while (ancestor > 0 && ancestor != QCoreApplication::applicationPid())
            ancestor = figureOfProcess(QString::number(ancestor), "status", "PPid:");
        if (ancestor == 0)
            continue;
        for (const char *kind : {"Pss_Anon:", "Pss_Shmem:"})
            kilobytes += figureOfProcess(process, "smaps_rollup", kind);
    }
    return double(kilobytes) / 1024;
}
