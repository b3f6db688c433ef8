#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/models/ChatModel.h"
#include "engine/sponsor/SponsorPage.h"
#include "engine/sponsor/SponsorTopic.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

class TurnLaunch;
class UserAccount;
struct Core;

/// What the banner and the ad under a reply share: the turn's topic, how far they are, and their reports.
class SponsorState : public QObject, public ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString adStatus READ adStatus NOTIFY adStatusChanged)

public:
    SponsorState(Core &core, UserAccount &account, TurnLaunch &launch);

    /// Of the request that the agent was last given. Without one its turn gets nothing sponsored.
    std::optional<SponsorTopic> sponsorTopic() const { return m_sponsorTopic; }

    /// All that the user is ever told of how a sponsored line has fared.
    QString adStatus() const { return m_adStatus; }
    void setAdStatus(const QString &status) { m_adStatus = status; }

    /// False when the account of this token is no longer the stored one.
    bool isSignedIn(const QString &token) const;

    // Both go on after the line has gone.
    void report(const QString &surface, const SlotDelivery &delivery, const QString &token);
    void openInBrowser(const QUrl &address);

    /// No failure of a sponsored line is shown.
    void hear(const Problem &) override {}

signals:
    void adStatusChanged();

private:
    void noteLaunch(const QUuid &chat, ChatModel model);

    Core &m_core;
    std::optional<SponsorTopic> m_sponsorTopic;
    Q_OBJECT_BINDABLE_PROPERTY(SponsorState, QString, m_adStatus, &SponsorState::adStatusChanged)
    Scope m_work{*this};
};
