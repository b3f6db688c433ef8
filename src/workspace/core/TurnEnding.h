#pragma once

#include <QObject>
#include <QUuid>

class Composer;
class ComputerUse;
class Turn;
class WindowState;
struct Line;
struct ThreadInfo;

/// How a turn ends by itself: with an answer, or with a failure that stands where the user looks.
class TurnEnding : public QObject
{
    Q_OBJECT

public:
    TurnEnding(WindowState &window, ComputerUse &computer, Turn &turn, Composer &composer);

    /// The agent has nothing more to say. Without an answer, or with half of one, that is a failure.
    void finish();
    /// Ends the turn. A request that got no answer at all goes back into an empty composer.
    void fail(const QString &sentence);

signals:
    /// The agent has said or done something in this chat, and is about to end its turn.
    void answered(const QUuid &chat);
    /// A turn of the chat on the screen is over, and has added `text` to its reply. After a refusal that may be empty.
    void replied(const QString &text, bool wasScheduled);
    /// The turn has used up a part of the account's allowance.
    void ended();

private:
    void complete(const QString &text);
    void noteInChat(ThreadInfo &chat, const QString &sentence);
    void giveBack(const Line &request, ThreadInfo &chat);

    WindowState &m_window;
    ComputerUse &m_computer;
    Turn &m_turn;
    Composer &m_composer;
};
