#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QUuid>

struct Core;

/// Whether the user can let the agent use the computer now, and the answer to that offer.
class ComputerOffer : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    explicit ComputerOffer(Core &core);

    /// The turn that the offer is for. Null when there is none.
    Q_INVOKABLE QUuid computerUseContext() const;
    /// The user has agreed. That counts only while the offer is the same, because the question may belong to an earlier
    /// turn.
    Q_INVOKABLE void enableComputerUse(const QUuid &context);

private:
    Core &m_core;
};
