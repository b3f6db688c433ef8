#pragma once

#include "workspace/sponsor/SponsorSlot.h"

struct Core;

/// The ad under the last reply of the chat on the screen. It is there until anything else happens in the chat.
class ReplyAd : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QVariant replySponsor READ replySponsor NOTIFY replySponsorChanged)
    Q_PROPERTY(SponsorSlot *slot READ slot CONSTANT)

public:
    ReplyAd(Core &core, SponsorState &state);

    /// The line under which the slot stands. Null while there is none.
    QUuid replySponsor() const { return m_adID; }
    SponsorSlot *slot() { return &m_slot; }

signals:
    void replySponsorChanged();

private:
    void consider(const QString &reply, bool wasScheduled);
    Task<> prepareReplyAd(QString message, QString reply);
    bool isWanted() const;
    void withdraw();

    Core &m_core;
    SponsorState &m_state;
    SponsorSlot m_slot;
    // Of the ad that is being prepared or shown. The line is null when there is none.
    QUuid m_line;
    QString m_token;
    Q_OBJECT_BINDABLE_PROPERTY(ReplyAd, QUuid, m_adID, &ReplyAd::replySponsorChanged)
    Scope m_work;
};
