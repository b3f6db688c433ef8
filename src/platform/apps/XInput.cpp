#include "platform/apps/XInput.h"

#include "base/Problem.h"
#include "platform/apps/xcbReply.h"

#include <QDeadlineTimer>
#include <QScopeGuard>

#include <xcb/xtest.h>

#include <thread>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static const QString targetChanged = u"Target app changed."_s;
static const QString notSent = u"Could not create input event."_s;

using Free = InputTarget::Free;

static std::mutex inputMutex;

InputTarget::InputTarget(XDisplay &display, int pid, std::stop_token stop)
    : display(display)
    , pid(pid)
    , m_onlyOne(inputMutex)
    , m_stop(std::move(stop))
{
}

void InputTarget::send(Free device, const std::function<bool()> &reachesTarget, const std::function<void()> &events)
{
    // Most grabs are brief: a window manager holds each click until it has passed it on. A second click would queue up
    // behind it, and go to whatever lies there by then.
    for (const QDeadlineTimer end(2s); !end.hasExpired(); std::this_thread::sleep_for(5ms)) {
        xcb_grab_server(display.connection());
        const auto ungrab = qScopeGuard([this] {
            xcb_ungrab_server(display.connection());
            xcb_flush(display.connection());
        });
        if (isTaken(device))
            continue;
        if (m_stop.stop_requested() || !reachesTarget())
            break;
        return events();
    }
    throw Problem(targetChanged);
}

bool InputTarget::isTaken(Free device)
{
    return device == Free::pointer ? display.isPointerTaken(pid)
                                   : device == Free::keyboard && display.isKeyboardTaken(pid);
}

void InputTarget::fake(quint8 type, quint8 detail, const QPoint &point)
{
    xcb_test_fake_input(
        display.connection(), type, detail, XCB_CURRENT_TIME, display.root(), qint16(point.x()), qint16(point.y()), 0);
}

bool InputTarget::hasFocus()
{
    return display.processOf(display.focus()) == pid;
}

void InputTarget::waitForUser()
{
    static constexpr quint16 locks = XCB_MOD_MASK_LOCK | XCB_MOD_MASK_2 | XCB_MOD_MASK_3;
    static constexpr quint16 modifiersAndButtons = 0x1fff;
    for (const QDeadlineTimer end(2s); !end.hasExpired(); std::this_thread::sleep_for(20ms)) {
        const auto state = XCB_ASK(xcb_query_pointer, display.connection(), display.root());
        if (state && !(state->mask & modifiersAndButtons & ~locks))
            return;
    }
    throw Problem(targetChanged);
}

void XPointer::sendAt(const QPoint &point, Free device, const std::function<void()> &events)
{
    const auto isClear = [&] { return m_target.hasFocus() && m_target.display.isTopmostAt(point, m_target.pid); };
    // The pointer stands still while a window manager holds the press of a drag. And it stops at the edge of the
    // screen, which a window need not.
    for (const QDeadlineTimer end(2s); !end.hasExpired(); std::this_thread::sleep_for(5ms)) {
        bool hasArrived = false;
        m_target.send(device, isClear, [&] {
            m_target.fake(XCB_MOTION_NOTIFY, 0, point);
            const auto pointer = XCB_ASK(xcb_query_pointer, m_target.display.connection(), m_target.display.root());
            hasArrived = pointer && QPoint(pointer->root_x, pointer->root_y) == point;
            if (hasArrived)
                events();
        });
        if (hasArrived)
            return;
    }
    throw Problem(targetChanged);
}

void XPointer::move(const QPoint &point)
{
    m_target.waitForUser();
    sendAt(point, Free::pointer);
    // Controls take a click only after they have noticed the pointer.
    std::this_thread::sleep_for(60ms);
}

void XPointer::click(const QPoint &point, Button button, int count)
{
    move(point);
    for (int done = 0; done < count; ++done) {
        sendAt(point, Free::pointer, [&] {
            m_target.fake(XCB_BUTTON_PRESS, button);
            m_target.fake(XCB_BUTTON_RELEASE, button);
        });
        std::this_thread::sleep_for(10ms);
    }
    // Until the window manager has passed the last one on.
    for (const QDeadlineTimer end(2s); !end.hasExpired() && m_target.display.isPointerTaken(m_target.pid);)
        std::this_thread::sleep_for(5ms);
}

void XPointer::drag(const QPoint &start, const QPoint &end)
{
    // GTK's text fields look for the pointer only now and then, and take the drop where they last saw it. So it stays
    // at the end for a while, wherever the user moves the mouse.
    static constexpr int steps = 16, stepsAtEnd = 10;
    move(start);
    sendAt(start, Free::pointer, [this] { m_target.fake(XCB_BUTTON_PRESS, left); });
    const auto release = qScopeGuard([this] { m_target.fake(XCB_BUTTON_RELEASE, left); });
    for (int step = 1; step <= steps + stepsAtEnd; ++step) {
        std::this_thread::sleep_for(10ms);
        // The press has given the pointer to the process.
        sendAt(start + (end - start) * std::min(step, steps) / double(steps), Free::none);
    }
}

XKeyboard::XKeyboard(InputTarget &target) : m_target(target), m_map(target.display.connection())
{
    const auto state = XCB_ASK(xcb_xkb_get_state, target.display.connection(), XCB_XKB_ID_USE_CORE_KBD);
    if (!state)
        throw Problem(notSent);
    m_lockedModifiers = state->lockedMods;
    m_group = state->lockedGroup;
    setLocks(0, 0);
}

XKeyboard::~XKeyboard()
{
    // The process looks a key up when it handles it.
    if (m_map.hasLent())
        hasCaughtUp();
    setLocks(m_lockedModifiers & XCB_MOD_MASK_LOCK, m_group);
}

void XKeyboard::setLocks(quint8 capsLock, quint8 group)
{
    xcb_xkb_latch_lock_state(
        m_target.display.connection(), XCB_XKB_ID_USE_CORE_KBD, XCB_MOD_MASK_LOCK, capsLock, true, group, 0, false, 0);
}

bool XKeyboard::hasCaughtUp()
{
    if (std::exchange(m_unhandledCount, 0) == 0)
        return true;
    const XDisplay::Answer answer = m_target.display.waitFor(m_target.pid);
    if (answer == XDisplay::Answer::cannotTell)
        std::this_thread::sleep_for(100ms);
    return answer != XDisplay::Answer::silent;
}

void XKeyboard::catchUp()
{
    if (!hasCaughtUp())
        throw Problem(notSent);
}

void XKeyboard::refuseGlobalShortcut(quint8 code, const QList<Symbol> &modifiers)
{
    quint16 mask = m_lockedModifiers & ~XCB_MOD_MASK_LOCK;
    for (const Symbol modifier : modifiers)
        mask |= modifier == shift ? XCB_MOD_MASK_SHIFT : modifier == control ? XCB_MOD_MASK_CONTROL : XCB_MOD_MASK_1;
    if (!m_knownHarmless.contains({code, mask}) && m_target.display.isGlobalShortcut(code, mask))
        throw Problem(u"Unsupported key."_s);
    m_knownHarmless.insert({code, mask});
}

void XKeyboard::pressFirst(std::span<const Symbol> symbols, QList<Symbol> modifiers)
{
    // Keys that wait in the queue of the process can't be stopped any more.
    static constexpr int mostUnhandled = 64;
    const bool hasKey = m_map.keyFor(symbols.front()).code != 0;
    if (!hasKey || m_unhandledCount == mostUnhandled)
        catchUp();
    if (!hasKey)
        m_map.lendSpareKeys(symbols);

    const XKeyMap::Key key = m_map.keyFor(symbols.front());
    if (key.needsShift && !modifiers.contains(shift))
        modifiers += shift;
    QList<quint8> codes;
    for (const Symbol modifier : modifiers)
        codes += m_map.keyFor(modifier).code;
    codes += key.code;
    if (codes.contains(0))
        throw Problem(notSent);

    m_target.waitForUser();
    m_target.send(
        Free::keyboard, [this] { return m_target.hasFocus(); },
        [&] {
            refuseGlobalShortcut(key.code, modifiers);
            for (const quint8 code : codes)
                m_target.fake(XCB_KEY_PRESS, code);
            for (auto code = codes.crbegin(); code != codes.crend(); ++code)
                m_target.fake(XCB_KEY_RELEASE, *code);
        });
    ++m_unhandledCount;
}
