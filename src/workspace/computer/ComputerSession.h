#pragma once

#include "engine/computer/ComputerWindow.h"

#include <QObject>
#include <qqmlintegration.h>

#include <memory>

/// The user's grant, for one message, that the agent may read one window and propose clicks and texts in it. Nothing
/// happens there before the user has allowed that very step.
class ComputerSession : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString name READ name CONSTANT)
    /// The step that waits for the user; empty without one.
    Q_PROPERTY(QString proposal READ proposal NOTIFY pendingChanged)
    Q_PROPERTY(QVariant pendingID READ pendingID NOTIFY pendingChanged)

public:
    explicit ComputerSession(std::unique_ptr<ComputerWindow> window) : m_window(std::move(window)) {}

    QString name() const { return m_window->name(); }
    QString proposal() const;
    QUuid pendingID() const { return m_pending ? m_pending->id : QUuid(); }

    /// Answers one request of the agent, a JSON object. The agent reads the sentence of a Problem.
    Task<QString> run(QByteArray body);
    /// An answer to another step than the pending one is ignored.
    Q_INVOKABLE void respond(const QUuid &id, bool allow);
    /// Final.
    void revoke();

signals:
    void pendingChanged();

private:
    struct Review
    {
        QUuid id;
        ComputerElement target;
        /// std::nullopt for a click.
        std::optional<QString> text;
    };

    Task<QString> read();
    Review reviewOf(const QJsonObject &request) const;
    Task<bool> isAllowed(Review review);
    void setPending(const std::optional<Review> &review);

    const std::unique_ptr<ComputerWindow> m_window;
    QList<ComputerElement> m_elements;
    std::optional<Review> m_pending;
    /// Of the request that is being answered.
    std::optional<std::stop_source> m_running;
    bool m_isApproved = false;
    bool m_isRevoked = false;
};
