#pragma once

#include "base/Problem.h"
#include "base/Task.h"
#include "engine/agent/Approval.h"
#include "platform/Http.h"

#include <QHostAddress>
#include <QTcpServer>

#include <functional>
#include <optional>

/// The agent's own list of requests that wait for permission, at the server that it runs beside the conversation.
///
/// A request can wait there and never arrive in the conversation, and an answer can leave its entry behind; the agent
/// stands still then.
class WorkerPermissions
{
public:
    /// The list has an entry that can't be told apart from others or understood.
    struct Ambiguous : Problem
    {
        using Problem::Problem;
    };

    /// Chooses an address, a port and a password, which the agent is started with. The Http outlives this.
    WorkerPermissions(Http &http, const QString &folder);

    const QHostAddress &address() const { return m_address; }
    quint16 port() const { return m_port.serverPort(); }
    const QString &password() const { return m_password; }

    /// True while the agent works, and while it waits to ask the model again.
    Task<bool> isBusy(QString session) const;
    /// The first request that waits. Throws an Ambiguous for one that can't be shown.
    Task<std::optional<Approval>> waiting(QString session) const;
    /// Answers the entry of a request that has been decided, if there is exactly one. `isWanted` is asked right before.
    Task<> reconcile(QString session, Approval approval, bool yes, std::function<bool()> isWanted) const;

    /// The id of the only entry that asks for the same as this request. Empty when there is none.
    static QString pendingID(const QByteArray &list, const QString &session, const Approval &approval);

private:
    HttpRequest request(const QString &path) const;

    Http &m_http;
    QString m_folder;
    QString m_password;
    QHostAddress m_address;
    QTcpServer m_port;
};
