#pragma once

#include "platform/apps/XDisplay.h"
#include "platform/apps/XKeyMap.h"

#include <QSet>

#include <functional>
#include <mutex>
#include <span>
#include <stop_token>

/// The process that input is meant for.
///
/// Pointer and keyboard are shared by all programs. So each event is sent while the server is grabbed, right after a
/// check that it will reach this process. Only one InputTarget exists at a time; a second one waits in its constructor.
class InputTarget
{
public:
    InputTarget(XDisplay &display, int pid, std::stop_token stop);

    /// The device that no program may have grabbed, other than for a menu of this process.
    enum class Free { none, pointer, keyboard };

    /// Sends the events if the input is still wanted and `reachesTarget`. Otherwise throws "Target app changed.".
    void send(Free device, const std::function<bool()> &reachesTarget, const std::function<void()> &events = [] {});
    /// One press, release or move. Outside send() it is only for releasing what is down.
    void fake(quint8 type, quint8 detail, const QPoint &point = {});
    bool hasFocus();
    /// Until no modifier and no button is down. A modifier would turn a letter into a shortcut. A button may be the
    /// press on "Turn off", which the window manager holds for as long as our typing keeps it busy.
    void waitForUser();

    XDisplay &display;
    const int pid;

private:
    bool isTaken(Free device);

    std::unique_lock<std::mutex> m_onlyOne;
    std::stop_token m_stop;
};

/// Moves and clicks in the windows of one process. Throws a Problem as soon as another window is in the way.
class XPointer
{
public:
    enum Button : quint8 { left = 1, right = 3, wheelUp = 4, wheelDown = 5, wheelLeft = 6, wheelRight = 7 };

    explicit XPointer(InputTarget &target) : m_target(target) {}

    void move(const QPoint &point);
    void click(const QPoint &point, Button button, int count);
    void drag(const QPoint &start, const QPoint &end);

private:
    void sendAt(const QPoint &point, InputTarget::Free device, const std::function<void()> &events = [] {});

    InputTarget &m_target;
};

/// Types into one process, also what the keyboard has no key for. Throws a Problem as soon as the focus is elsewhere.
/// The keyboard's map and locks are as before when this is destroyed.
class XKeyboard
{
public:
    using Symbol = XKeyMap::Symbol;
    enum : Symbol { shift = 0xffe1, control = 0xffe3, alt = 0xffe9 };

    explicit XKeyboard(InputTarget &target);
    ~XKeyboard();
    Q_DISABLE_COPY(XKeyboard)

    /// Presses and releases the key of the first symbol. The others tell which keys will be needed next.
    void pressFirst(std::span<const Symbol> symbols, QList<Symbol> modifiers);
    /// Waits until the process has handled all keys so far.
    void catchUp();

private:
    bool hasCaughtUp();
    void refuseGlobalShortcut(quint8 code, const QList<Symbol> &modifiers);
    void setLocks(quint8 capsLock, quint8 group);

    InputTarget &m_target;
    XKeyMap m_map;
    int m_unhandledCount = 0;
    /// Key codes with their masks of modifiers.
    QSet<std::pair<quint8, quint16>> m_knownHarmless;
    quint8 m_lockedModifiers = 0;
    quint8 m_group = 0;
};
