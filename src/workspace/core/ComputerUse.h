#pragma once

#include <QObject>
#include <QUuid>

/// The window of another program that the user shares with the agent.
class ComputerUse : public QObject
{
    Q_OBJECT

public:
    /// Null unless the user has enabled computer use for the current request.
    QUuid computerUseID() const { return m_computerUseID; }

    void enable() { setID(QUuid::createUuid()); }
    void revoke() { setID({}); }

signals:
    void changed();

private:
    void setID(const QUuid &id)
    {
        if (std::exchange(m_computerUseID, id) != id)
            emit changed();
    }

    QUuid m_computerUseID;
};
