#pragma once

#include <QObject>
#include <QUuid>

/// How far the user lets the agent use other programs for one message: all of them, or one shared window.
class ComputerUse : public QObject
{
    Q_OBJECT

public:
    /// Null unless the user has enabled computer use for the current request.
    QUuid computerUseID() const { return m_computerUseID; }
    bool isWindowShared() const { return m_isWindowShared; }

    void enable() { set(QUuid::createUuid(), m_isWindowShared); }
    void shareWindow() { set(m_computerUseID, true); }
    void revoke() { set({}, false); }

signals:
    void changed();

private:
    void set(const QUuid &id, bool isWindowShared)
    {
        if (id == m_computerUseID && isWindowShared == m_isWindowShared)
            return;
        m_computerUseID = id;
        m_isWindowShared = isWindowShared;
        emit changed();
    }

    QUuid m_computerUseID;
    bool m_isWindowShared = false;
};
