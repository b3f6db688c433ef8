#pragma once

#include "workspace/git/GitForms.h"
#include "workspace/git/GitReview.h"

#include <QProperty>

struct Core;

/// The Git panel: the project's repository as it was last read, and what the user does with it, one thing at a time.
///
/// Opening the sheet begins afresh. An action runs to its end, whatever becomes of the sheet.
class GitPanelState : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(GitForms *forms READ forms CONSTANT)
    Q_PROPERTY(GitReview *review READ review CONSTANT)

    Q_PROPERTY(bool busy READ isBusy NOTIFY stateChanged)
    Q_PROPERTY(bool isTurnRunning READ isTurnRunning NOTIFY stateChanged)
    Q_PROPERTY(bool canAct READ canAct NOTIFY stateChanged)
    Q_PROPERTY(bool canClose READ canClose NOTIFY stateChanged)
    Q_PROPERTY(QString status READ status NOTIFY stateChanged)
    Q_PROPERTY(QString failure READ failure NOTIFY stateChanged)
    Q_PROPERTY(QString note READ note NOTIFY snapshotChanged)

    Q_PROPERTY(QString folder READ folder NOTIFY snapshotChanged)
    Q_PROPERTY(bool hasSnapshot READ hasSnapshot NOTIFY snapshotChanged)
    Q_PROPERTY(bool initialized READ isInitialized NOTIFY snapshotChanged)
    Q_PROPERTY(bool hasCommits READ hasCommits NOTIFY snapshotChanged)
    Q_PROPERTY(bool hasChanges READ hasChanges NOTIFY snapshotChanged)
    Q_PROPERTY(int stagedCount READ stagedCount NOTIFY snapshotChanged)
    Q_PROPERTY(QString branch READ branch NOTIFY snapshotChanged)
    Q_PROPERTY(QStringList branches READ branches NOTIFY snapshotChanged)
    Q_PROPERTY(QStringList remoteBranches READ remoteBranches NOTIFY snapshotChanged)
    Q_PROPERTY(QStringList remotes READ remotes NOTIFY snapshotChanged)
    Q_PROPERTY(QString remote READ remote WRITE setRemote NOTIFY snapshotChanged)
    Q_PROPERTY(QString upstream READ upstream NOTIFY snapshotChanged)
    Q_PROPERTY(int ahead READ ahead NOTIFY snapshotChanged)
    Q_PROPERTY(int behind READ behind NOTIFY snapshotChanged)

    Q_PROPERTY(bool canCommit READ canCommit NOTIFY canCommitChanged)
    Q_PROPERTY(QVariant confirmation READ confirmation NOTIFY confirmationChanged)

public:
    /// A push or a pull, with the state of the repository that the user is asked about.
    struct Destination
    {
        bool push = false;
        QString branch;
        QString remote;
        QString url;
        QString head;
    };

    explicit GitPanelState(Core &core);

    GitForms *forms() { return &m_forms; }
    GitReview *review() { return &m_review; }

    bool isBusy() const { return m_busy; }
    bool isTurnRunning() const;
    bool canAct() const { return !isBusy() && !isTurnRunning(); }
    /// Not while it is busy, unless git hangs in reading the repository, as it does over a pipe named .gitignore.
    bool canClose() const { return !isBusy() || m_isReadOverdue; }
    /// What is being done, and afterwards what has been done.
    QString status() const { return m_status; }
    QString failure() const { return m_failure; }
    /// What the user should know before the next step, such as why nothing can be committed.
    QString note() const;

    QString folder() const { return m_repository.folder(); }
    /// False until a read has succeeded.
    bool hasSnapshot() const { return m_hasSnapshot; }
    bool isInitialized() const { return m_snapshot.initialized; }
    bool hasCommits() const { return !m_snapshot.history.isEmpty(); }
    bool hasChanges() const { return !m_snapshot.files.isEmpty(); }
    int stagedCount() const { return int(m_snapshot.stagedEntries.size()); }
    QString branch() const { return m_snapshot.branch; }
    QStringList branches() const { return m_snapshot.branches; }
    QStringList remoteBranches() const { return m_snapshot.remoteBranches; }
    QStringList remotes() const { return m_snapshot.remotes; }
    /// The one to fetch from and push to. Empty when there is none.
    QString remote() const { return m_remote; }
    void setRemote(const QString &remote);
    /// Empty unless it is a branch of remote().
    QString upstream() const;
    int ahead() const { return m_snapshot.ahead; }
    int behind() const { return m_snapshot.behind; }

    // What the controls do: GitPanelActions.cpp.
    Q_INVOKABLE void refresh();
    Q_INVOKABLE void initialize();
    Q_INVOKABLE void switchBranch(const QString &name);
    Q_INVOKABLE void trackBranch(const QString &remoteBranch);
    Q_INVOKABLE void fetch();
    Q_INVOKABLE void openPullRequest();
    /// These four take what stands in forms().
    Q_INVOKABLE void createBranch();
    Q_INVOKABLE void connectRemote();
    Q_INVOKABLE void saveIdentity();
    Q_INVOKABLE void commit();
    bool canCommit() const;

    /// Looks up where a push or a pull would go, and asks the user. Nothing is sent yet.
    Q_INVOKABLE void prepare(bool push);
    /// The fields of the Destination that waits for an answer, or undefined.
    QVariant confirmation() const;
    /// Pushes or pulls, if the repository is still as the user has confirmed it.
    Q_INVOKABLE void sync();
    Q_INVOKABLE void dismissConfirmation() { setConfirmation({}); }

signals:
    void stateChanged();
    void snapshotChanged();
    void canCommitChanged();
    void confirmationChanged();

private:
    /// The status while an action runs and after it, and what its success clears away.
    struct Operation
    {
        QString label;
        QString success = {};
        bool closeForm = false;
        bool clearMessage = false;
        /// What it stages. The user hears which of it git has passed over, as it does with a submodule in a worktree.
        QByteArrayList paths = {};
    };

    /// The one road for every action. Afterwards the repository is read again, also when there is no action.
    void perform(const Operation &operation, std::optional<Task<>> action = {});
    Task<> run(Operation operation, std::optional<Task<>> action);
    void succeed(const Operation &operation);
    Task<> read();
    Task<GitSnapshot> readSnapshot();
    /// Shows what others have changed, such as an editor, while the user goes on.
    void lookAgain();
    Task<> followOthers();
    Task<> noteOverdueRead();
    Task<> askToConfirm(Destination destination);

    bool isProjectConnected() const;
    void begin(const QString &label);
    void end();
    void fail(const Problem &problem);
    void requireStaged(const QByteArrayList &paths);
    void show(const std::optional<GitSnapshot> &snapshot);
    void setConfirmation(const std::optional<Destination> &destination);
    void followSheet();

    Core &m_core;
    bool m_isShown = false;
    /// The project will say that its files have changed, and they were read just now.
    bool m_hasTouchedFiles = false;
    /// Replaced only while no task uses it.
    GitRepository m_repository{QString()};
    GitSnapshot m_snapshot;
    bool m_hasSnapshot = false;
    QString m_warning;
    QString m_remote;
    Q_OBJECT_BINDABLE_PROPERTY(GitPanelState, bool, m_busy, &GitPanelState::stateChanged)
    Q_OBJECT_BINDABLE_PROPERTY(GitPanelState, bool, m_isReadOverdue, &GitPanelState::stateChanged)
    Q_OBJECT_BINDABLE_PROPERTY(GitPanelState, QString, m_status, &GitPanelState::stateChanged)
    Q_OBJECT_BINDABLE_PROPERTY(GitPanelState, QString, m_failure, &GitPanelState::stateChanged)
    std::optional<Destination> m_confirmation;
    GitForms m_forms;
    GitReview m_review{m_repository};
    Scope m_work;
};
BOOST_DESCRIBE_STRUCT(GitPanelState::Destination, (), (push, branch, remote, url, head))
