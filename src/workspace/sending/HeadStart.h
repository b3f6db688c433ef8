#pragma once

#include <QObject>
#include <QTimer>

class Chats;
class TurnLaunch;
struct Core;

/// Starts a chat's agent while the user types the message that it will answer, because it needs seconds for that.
///
/// The chat keeps it as it does between two turns, so whatever ends such an agent ends this one too.
class HeadStart : public QObject
{
    Q_OBJECT

public:
    HeadStart(Core &core, Chats &chats, TurnLaunch &launch);

private:
    void followTyping();
    bool isUseful() const;

    Core &m_core;
    Chats &m_chats;
    TurnLaunch &m_launch;
    /// Lets the typed letter appear first.
    QTimer m_begin;
    /// The agent takes half a gigabyte, also when the message is never sent.
    QTimer m_end;
};
