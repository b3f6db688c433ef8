#pragma once

#include "engine/git/GitSnapshot.h"
#include "engine/git/RemoteLocation.h"

#include <optional>

/// Who commits. Each is empty when it is not set.
struct GitIdentity
{
    QString name;
    QString email;
};

/// The repository whose root is a project's folder. It holds nothing but that path, and must outlive its tasks.
///
/// Everything throws a Problem: one sentence of ours, or git's own error. Paths lie below the root and are git's bytes.
/// When a task is dropped, a git that reads is ended and one that writes runs to its end; the steps after it are not
/// taken, so start what changes the repository in a Scope that lasts.
class GitRepository
{
public:
    /// A longer patch is cut, and ends with a line that says so.
    static constexpr qsizetype mostPatchBytes = 256 * 1024;

    using Check = std::function<Task<>()>;

    /// With another index than the repository's own, if one is named.
    explicit GitRepository(QString folder, QString index = {}) : m_folder(std::move(folder)), m_index(std::move(index))
    {
    }

    const QString &folder() const { return m_folder; }

    // Reading: GitReading.cpp.
    /// Runs no git in a folder without a repository.
    Task<GitSnapshot> snapshot() const;
    Task<GitIdentity> identity() const;
    Task<std::optional<QString>> configValue(QString key) const;
    /// Whether a commit, a switch or a pull would run what the repository names itself, as hooks and filters do.
    Task<bool> namesPrograms() const;
    /// One file's staged or unstaged patch. An untracked file is all added lines.
    Task<QString> diff(QByteArray path, bool staged) const;
    /// What a commit has changed against its first parent.
    Task<QByteArrayList> filesOfCommit(QString revision) const;
    Task<QString> patchOfCommit(QString revision, QByteArray path) const;

    // Changing it: GitRepository.cpp.
    Task<> initialize() const;
    Task<> setIdentity(QString name, QString email) const;
    Task<> switchBranch(QString name, bool create) const;
    /// Makes a local branch for one like "origin/feature", and switches to it.
    Task<> trackBranch(QString remoteBranch) const;
    /// Leave out the files that are GitFile::isRepository(): they are refused.
    Task<> stage(QByteArrayList paths) const;
    Task<> unstage(QByteArrayList paths) const;
    /// Commits what is staged, if that and the branch are still as in the reviewed snapshot.
    Task<> commit(QString message, std::optional<GitSnapshot> reviewed) const;

    // Other repositories: GitRemotes.cpp.
    /// The one address that the remote is pushed to, or fetched from. When the user has seen one, any other is refused.
    Task<RemoteLocation> destination(QString remote, bool pushing, QString seenAddress = QString()) const;
    Task<> addRemote(QString name, QString url) const;
    Task<> fetch(QString remote) const;
    /// These three refuse when another branch is checked out. A pull only fast-forwards; a push sets the upstream.
    Task<> pull(QString remote, QString branch, QString seenAddress = QString()) const;
    Task<> push(QString remote, QString branch, QString seenAddress = QString()) const;
    Task<QUrl> pullRequestURL(QString remote, QString branch) const;
    /// Makes the folder, which must not exist yet.
    static Task<> clone(QString address, QString destination);

    // For requests in the chat: GitChatRequests.cpp. These refuse credentials, and give a sentence for the chat.
    /// Without paths, every changed file but credential files. What else is staged stays staged.
    /// `lastCheck` runs when the files are staged, and can still refuse the commit by throwing.
    Task<QString> chatCommit(QString message, std::optional<QStringList> paths, Check lastCheck = Check()) const;
    /// Pushes HEAD as a fast-forward or as a new branch, and checks that it has arrived.
    Task<QString> chatPush(QString remote, QString branch, bool create, QString seenAddress = QString()) const;

    /// False for a path that is absolute, leaves the repository or enters a ".git".
    static bool isValidPath(const QByteArray &path);

private:
    static void validate(const QByteArrayList &paths);
    /// The empty folder that the sandbox leaves in the place of ".git" does not count.
    static bool holdsRepository(const QString &folder);
    static GitArguments patchOptions();

    Task<> requireRoot() const;
    Task<QList<GitFile>> withMarkers(QList<GitFile> files, QByteArrayList resolved) const;
    Task<> requireCurrentBranch(QString branch) const;
    /// References, settings and remotes, but no file.
    Task<QByteArray> read(GitArguments arguments, int highestStatus = 0) const;
    Task<QString> readPatch(GitArguments arguments, int highestStatus = 0) const;
    /// The paths go to git's standard input, where there is room for any number of them.
    Task<> change(GitCommand::Programs programs, GitArguments arguments, QByteArrayList paths = QByteArrayList()) const;

    /// The commit's id, or nothing in a repository without commits.
    Task<QByteArray> head() const;
    /// Writes the files of another commit, in place of this one.
    Task<> checkOut(GitArguments command, QByteArray before) const;
    Task<> runHook(GitArguments hook) const;

    /// For each command that talks to this remote. They stand before its name.
    Task<GitArguments> optionsFor(RemoteLocation remote) const;
    /// Clones into the folder, which is empty.
    Task<> fill(RemoteLocation source) const;
    Task<QByteArray> listRemote(RemoteLocation remote, QString reference) const;
    Task<> send(QString remote, RemoteLocation target, QString refspec, bool setsUpstream) const;

    /// Commits what is staged of these paths.
    Task<> commitPart(GitArguments commit, QByteArrayList paths) const;
    Task<> commitStaged(QString message, QByteArrayList paths, bool isWholeIndex, Check lastCheck) const;
    Task<> refuseOutgoingCredentials(QString range) const;

    QString m_folder;
    QString m_index;
};
