#pragma once

#include <QStringList>

/// A path that is changed, untracked or in conflict. After `git rm --cached` it is listed twice: as staged and as
/// untracked.
struct GitFile
{
    /// Below the repository's root, to be shown.
    QString path = {};
    /// The same as git prints and takes it, which need not be UTF-8.
    QByteArray pathBytes = {};
    bool staged = false;
    bool unstaged = false;
    bool conflict = false;
    /// It was staged after a conflict, and what is staged still holds the markers.
    bool hasMarkers = false;

    /// A repository of its own in a subfolder. It is never staged, because git would then run the programs that its
    /// settings name.
    bool isRepository() const { return pathBytes.endsWith('/'); }

    bool operator==(const GitFile &) const = default;
};

/// What the index holds for a path with staged changes.
struct StagedEntry
{
    QByteArray path;
    QByteArray object;
    /// Zeros for a deletion.
    QByteArray mode;

    bool operator==(const StagedEntry &) const = default;
};

struct GitCommit
{
    QString id;
    QString subject;

    bool operator==(const GitCommit &) const = default;
};

/// The state of a repository at one moment. A commit or push compares it with the one that the user has reviewed.
struct GitSnapshot
{
    bool initialized = false;
    /// Empty when HEAD is detached.
    QString branch;
    QStringList branches;
    /// Like "origin/main".
    QStringList remoteBranches;
    QList<StagedEntry> stagedEntries;
    QList<GitFile> files;
    /// The newest 50, newest first.
    QList<GitCommit> history;
    QStringList remotes;
    /// Like "origin/main"; empty without one.
    QString upstream;
    int ahead = 0;
    int behind = 0;

    /// The id of the newest commit; empty without one.
    QString head() const { return history.isEmpty() ? QString() : history.first().id; }
    bool hasConflict() const;
    /// The same is staged, on the same branch and commit.
    bool wouldCommitTheSame(const GitSnapshot &other) const;

    bool operator==(const GitSnapshot &) const = default;
};

/// What `git status --porcelain=v2 --branch --no-renames -z` tells.
struct GitStatus
{
    /// Without the lists of branches, remotes and commits.
    GitSnapshot snapshot;
    bool hasCommits = false;

    static GitStatus parse(const QByteArray &output);
};
