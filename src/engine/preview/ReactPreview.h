#pragma once

#include <QStringList>

#include <optional>

/// The offline preview of a React project that `brindlark-preview` has built: one page, one script and one style sheet.
///
/// The files are absolute paths. Any thread may ask; each call reads the disk, and what can't be read is not there.
class ReactPreview
{
public:
    static std::optional<ReactPreview> of(const QString &root);

    /// Whether the preview has to be built after the agent has saved these files, given relative to the root: it is
    /// older than one of them, or this is a new React project that can't be seen otherwise.
    static bool isNeeded(const QString &root, const QStringList &saved);

    /// The source that everything begins with.
    QString entry() const { return m_entry; }
    QString page() const;

    /// True for its page and its script, behind which the user looks for entry().
    bool isBundle(const QString &file) const;
    /// True for the files of the preview and for the sources that went into it.
    bool includes(const QString &file) const;

    /// At most 12 sources relative to the root, the entry first, by which the agent finds what the page shows.
    QStringList sourceHints() const;

private:
    ReactPreview(const QString &root, const QString &entry) : m_root(root), m_entry(entry) {}

    QString m_root;
    QString m_entry;
};
