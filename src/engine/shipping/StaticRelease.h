#pragma once

#include <QMap>
#include <QStringList>

/// A project's built site, held in memory: what is published is what the user was shown, whatever happens to the
/// folder meanwhile. Copies share the bytes.
class StaticRelease
{
public:
    static constexpr qsizetype mostFiles = 5'000;
    static constexpr qsizetype mostBytes = 90'000'000;

    /// Reads the folder of the site's entry page, without sources and without what no browser loads. Throws a Problem.
    explicit StaticRelease(const QString &folder);
    StaticRelease(const StaticRelease &) = default;
    /// Frees the bytes on another thread, because giving 90 MB back to the system takes longer than a frame.
    ~StaticRelease();

    /// Below the folder of the entry page, sorted.
    QStringList paths() const { return m_files.keys(); }
    /// Into an empty folder. Throws a Problem.
    void writeTo(const QString &folder) const;

private:
    struct Range
    {
        qsizetype start;
        qsizetype size;
    };

    void collect(const QString &root);
    void add(const QString &root, const QString &path);

    QMap<QString, Range> m_files;
    /// All files in one block, because the system gets that back when it is freed, but not thousands of small ones.
    QByteArray m_bytes;
};
