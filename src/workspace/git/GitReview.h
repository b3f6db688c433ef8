#pragma once

#include "base/RecordList.h"
#include "workspace/git/GitPatch.h"

/// A row in the list of changes: a file, or the heading of a section.
struct GitChangeRow
{
    QString title;
    /// Empty for a heading.
    QByteArray path;
    bool isHeading = false;
    /// It stands in the section of the staged files.
    bool staged = false;
    bool conflict = false;
    /// What the user should know of the file, in a few words.
    QString note = {};
    /// Whether its button can stage or unstage anything.
    bool canMove = true;

    bool operator==(const GitChangeRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(GitChangeRow, (), (title, path, isHeading, staged, conflict, note, canMove))

struct GitHistoryRow
{
    QString revision;
    QString subject;

    bool operator==(const GitHistoryRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(GitHistoryRow, (), (revision, subject))

/// The changed files and the commits in the middle of the Git panel, and which of them is looked at.
///
/// The user's choice stays when it leaves the lists, and holds again when it comes back.
class GitReview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QAbstractItemModel *changes READ changes CONSTANT)
    Q_PROPERTY(QAbstractItemModel *commits READ commits CONSTANT)
    Q_PROPERTY(GitPatch *patch READ patch CONSTANT)
    Q_PROPERTY(bool history READ showsHistory WRITE showHistory NOTIFY changed)
    Q_PROPERTY(int currentRow READ currentRow NOTIFY changed)
    Q_PROPERTY(bool wrap MEMBER m_wrap NOTIFY changed)

public:
    explicit GitReview(const GitRepository &repository) : m_patch(repository) {}

    QAbstractItemModel *changes() { return &m_changes; }
    QAbstractItemModel *commits() { return &m_commits; }
    GitPatch *patch() { return &m_patch; }

    /// A snapshot without a repository also forgets the user's choices.
    void show(const GitSnapshot &snapshot);
    void setBusy(bool isBusy);

    bool showsHistory() const { return m_history; }
    void showHistory(bool isShown);

    /// The row of the list on the screen whose patch is shown; -1 when that list is empty.
    int currentRow() const { return m_currentRow; }
    Q_INVOKABLE void select(int row);
    /// Selects the file or commit beside that row, in the direction of `by`. Headings don't count.
    Q_INVOKABLE void step(int row, int by);
    /// Asks to move a file of changes() to the other section, or for a heading all files below it.
    Q_INVOKABLE void move(int row);

signals:
    void changed();
    void stageRequested(const QByteArrayList &paths);
    void unstageRequested(const QByteArrayList &paths);

private:
    int selectedChange() const;
    int selectedCommit() const;
    void follow();

    RecordList<GitChangeRow> m_changes;
    RecordList<GitHistoryRow> m_commits;
    bool m_history = false;
    bool m_wrap = true;
    bool m_isBusy = false;
    GitChangeRow m_selected;
    QString m_commit;
    int m_currentRow = -1;
    GitPatch m_patch;
};
