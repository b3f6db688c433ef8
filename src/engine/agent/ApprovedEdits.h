#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/agent/AgentMessage.h"
#include "engine/agent/SavedFile.h"

#include <QObject>

/// The changes of files that were allowed, until they are found on disk.
///
/// The agent announces a file shortly before it writes it, and some files not at all. So each is looked for, and only
/// what really lies there counts as saved.
class ApprovedEdits : public QObject
{
    Q_OBJECT

public:
    /// The folder is canonical.
    ApprovedEdits(const QString &folder, ProblemListener &listener) : m_folder(folder), m_work(listener) {}

    void allow(const Approval &approval) { m_approvals.append(approval); }
    /// The tool call has failed, so its change will never come.
    void forget(const QString &callID);
    void forgetAll() { m_approvals.clear(); }

    /// The agent says that it writes a file. False when no such change was allowed; else confirmed() follows.
    bool confirm(const WriteRequest &request);
    /// A tool call has ended well. If it was an allowed change, it is on disk now, however the agent has announced it.
    void findChangeOf(const QString &callID);

    bool isChecking() const { return m_checks > 0; }
    void stop() { m_work.stop(); }

signals:
    void saved(const SavedFile &file);
    void confirmed(qint64 request, bool isOnDisk);
    /// Nothing is being checked any more.
    void checked();

private:
    Task<> check(WriteRequest request, Approval approval);
    /// False when the change was found before.
    bool take(const Approval &approval);
    Task<> find(Approval approval);
    void endCheck();

    const QString m_folder;
    /// In the order of the changes: a file can be changed several times.
    QList<Approval> m_approvals;
    int m_checks = 0;
    Scope m_work;
};
