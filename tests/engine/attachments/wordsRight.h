#pragma once

#include <QRegularExpression>

/// How many of a hundred words of `written` are in `read`. A name such as `m_core` is one word.
inline double wordsRight(const QString &written, const QString &read)
{
    const QRegularExpression between("\\W+");
    const QStringList words = written.split(between, Qt::SkipEmptyParts);
    QStringList found = read.split(between, Qt::SkipEmptyParts);
    int rightCount = 0;
    for (const QString &word : words)
        rightCount += found.removeOne(word);
    return 100.0 * rightCount / double(words.size());
}
