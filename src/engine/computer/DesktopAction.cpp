/*
 * Turns a call of the desktop tool into one action and sends it to the window of a process. `read`
 * checks the arguments and resolves text into keysyms without touching the desktop. `send` then
 * checks the permission, brings the process forward, and takes the way of the keys or that of the
 * pointer. Both ways work through the one InputTarget that holds the display, the process and the
 * stop token.
 */
#include "engine/computer/DesktopAction.h"

#include "engine/computer/DesktopPermission.h"
#include "engine/computer/GuardedFields.h"
#include "platform/apps/XInput.h"

#include <cmath>
#include <thread>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static constexpr XKeyboard::Symbol returnKey = 0xff0d, tabKey = 0xff09, escapeKey = 0xff1b, backspaceKey = 0xff08;

static const QString cannotType = u"Check secure input or text length."_s;
static const QString unsupportedKey = u"Unsupported key."_s;

static std::optional<qint64> integerOf(const QJsonValue &value)
{
    // JSON numbers are doubles, so 12.0 passes as an integer and 12.5 does not.
    if (!value.isDouble() || std::trunc(value.toDouble()) != value.toDouble())
        return std::nullopt;
    // Far beyond any screen, and no sum of two overflows.
    return qint64(std::clamp(value.toDouble(), -1e9, 1e9));
}

static QPoint pointOf(const QJsonValue &x, const QJsonValue &y)
{
    if (!integerOf(x) || !integerOf(y))
        throw Problem(u"Screen coordinates required."_s);
    // The casts can't overflow, as `integerOf` keeps to a billion either way.
    return {int(*integerOf(x)), int(*integerOf(y))};
}

static int wheelStepsOf(const QJsonValue &distance)
{
    static constexpr qint64 pixelsPerStep = 40, mostSteps = 100;
    const qint64 pixels = integerOf(distance).value_or(0);
    // Rounds up, so that a short distance still scrolls: 40 pixels give one step, 41 give two, and
    // -90 gives -3. From 4,000 pixels on it stays at 100. A missing distance counts as 0.
    const auto steps = int(std::min((std::abs(pixels) + pixelsPerStep - 1) / pixelsPerStep, mostSteps));
    return pixels < 0 ? -steps : steps;
}

static void readText(QString text, DesktopAction &action)
{
    // Without the replacement, the carriage return of a Windows line end would be refused as a
    // control character. Going by code points keeps an emoji one symbol rather than two
    // surrogates.
    for (const char32_t character : text.replace("\r\n"_L1, "\n"_L1).toUcs4()) {
        if (character == u'\n' || character == u'\t')
            action.symbols += character == u'\n' ? returnKey : tabKey;
        else if (QChar::category(character) == QChar::Other_Control)
            throw Problem(unsupportedKey);
        else
            action.symbols += XKeyMap::symbolOf(character);
    }
}

static void readCombination(const QString &text, DesktopAction &action)
{
    static const QHash<QString, XKeyboard::Symbol> keys{{u"return"_s, returnKey}, {u"enter"_s, returnKey},
        {u"tab"_s, tabKey}, {u"escape"_s, escapeKey}, {u"space"_s, ' '}, {u"delete"_s, backspaceKey},
        {u"backspace"_s, backspaceKey}, {u"home"_s, 0xff50}, {u"left"_s, 0xff51}, {u"up"_s, 0xff52},
        {u"right"_s, 0xff53}, {u"down"_s, 0xff54}, {u"pageup"_s, 0xff55}, {u"pagedown"_s, 0xff56}, {u"end"_s, 0xff57}};
    static const QHash<QString, XKeyboard::Symbol> modifiers{{u"cmd"_s, XKeyboard::control},
        {u"command"_s, XKeyboard::control}, {u"ctrl"_s, XKeyboard::control}, {u"control"_s, XKeyboard::control},
        {u"shift"_s, XKeyboard::shift}, {u"alt"_s, XKeyboard::alt}, {u"option"_s, XKeyboard::alt}};

    // The last word is the key and those before it are modifiers: "Ctrl+Shift+T" gives t with
    // control and shift. A text that ends in a plus leaves an empty name, which is refused as an
    // unknown key.
    QStringList words = text.toLower().split(u'+');
    const QString name = words.takeLast();
    const bool isLetterOrDigit = name.size() == 1 && name[0].unicode() < 0x80 && name[0].isLetterOrNumber();
    // The keysym of an ASCII letter or digit equals its character code. A name that is not in the
    // table gives 0.
    const XKeyboard::Symbol key = isLetterOrDigit ? name[0].unicode() : keys.value(name);
    if (!key)
        throw Problem(unsupportedKey);
    action.symbols = {key};
    for (const QString &word : words) {
        if (!modifiers.contains(word))
            throw Problem(u"Unsupported modifier."_s);
        // Several words stand for one modifier, so "cmd+ctrl+c" must hold control only once.
        if (!action.modifiers.contains(modifiers[word]))
            action.modifiers += modifiers[word];
    }
    // These belong to the window manager.
    if (action.modifiers.contains(XKeyboard::alt) &&
        (action.modifiers.contains(XKeyboard::control) || key == tabKey || key == escapeKey || key == ' '))
        throw Problem(unsupportedKey);
}

std::optional<DesktopAction> DesktopAction::read(const QString &name, const QJsonObject &arguments)
{
    static const QHash<QString, Kind> kinds{{u"click"_s, Kind::click}, {u"doubleClick"_s, Kind::doubleClick},
        {u"rightClick"_s, Kind::rightClick}, {u"move"_s, Kind::move}, {u"drag"_s, Kind::drag},
        {u"scroll"_s, Kind::scroll}, {u"type"_s, Kind::type}, {u"key"_s, Kind::key}};
    if (!kinds.contains(name))
        return std::nullopt;
    DesktopAction action{kinds[name]};
    if (action.kind == Kind::type || action.kind == Kind::key) {
        const QString text = arguments[u"text"].toString();
        if (text.isEmpty() || text.size() > 2'048)
            throw Problem(cannotType);
        action.kind == Kind::type ? readText(text, action) : readCombination(text, action);
        return action;
    }
    action.start = pointOf(arguments[u"x"], arguments[u"y"]);
    // With the start as the end of all other kinds, `sendPointer` can check both points without
    // asking for the kind.
    action.end = action.kind == Kind::drag ? pointOf(arguments[u"endX"], arguments[u"endY"]) : action.start;
    action.steps = {wheelStepsOf(arguments[u"dx"]), wheelStepsOf(arguments[u"dy"])};
    return action;
}

static XDisplay::Window frontWindow(XDisplay &display, int pid)
{
    // Asked first, so that a missing permission is not reported as a missing window.
    if (!display.canCapture())
        throw DesktopPermission(DesktopPermission::Kind::screen);
    const std::optional<XDisplay::Window> window = display.frontWindowOf(pid);
    if (!window)
        throw Problem(u"No visible window for this app."_s);
    return *window;
}

static void sendKeys(const DesktopAction &action, InputTarget &target)
{
    target.send(InputTarget::Free::none, [&target] { return target.hasFocus(); });
    // A program that is busy would seem to have no password field, and would get the keys later.
    if (target.display.waitFor(target.pid) == XDisplay::Answer::silent)
        throw Problem(cannotType);
    // One object serves the whole text, as it remembers between the checks what had the focus.
    GuardedFields guarded(target.pid);
    if (target.display.isKeyboardTaken(target.pid) || guarded.haveFocus(target.display.focus()))
        throw Problem(cannotType);
    XKeyboard keyboard(target);
    bool mayHaveMoved = false;
    for (std::span rest(action.symbols.constData(), action.symbols.size()); !rest.empty(); rest = rest.subspan(1)) {
        // Tab and return can move the focus, say from a name to a password field, so the fields
        // are checked again before the next symbol. In "ann\tpw" this happens before the p.
        if (mayHaveMoved) {
            keyboard.catchUp();
            if (guarded.haveFocus(target.display.focus()))
                throw Problem(cannotType);
        }
        keyboard.pressFirst(rest, action.modifiers);
        mayHaveMoved = rest.front() == tabKey || rest.front() == returnKey;
    }
}

static void sendPointer(const DesktopAction &action, InputTarget &target)
{
    // Looked up only now, after the activation and the pause, so that the points are held against
    // where the window is at this time.
    const QRect bounds = frontWindow(target.display, target.pid).bounds;
    if (!bounds.contains(action.start) || !bounds.contains(action.end))
        throw Problem(u"Point outside the approved window."_s);
    XPointer pointer(target);
    using Kind = DesktopAction::Kind;
    if (action.kind == Kind::move) {
        pointer.move(action.start);
    } else if (action.kind == Kind::drag) {
        pointer.drag(action.start, action.end);
    } else if (action.kind == Kind::scroll) {
        const int x = action.steps.x(), y = action.steps.y();
        // X knows the wheel as buttons, one click for each step: -3 gives three clicks of
        // `wheelDown`. An axis without movement gets a count of 0.
        pointer.click(action.start, y > 0 ? XPointer::wheelUp : XPointer::wheelDown, std::abs(y));
        pointer.click(action.start, x > 0 ? XPointer::wheelLeft : XPointer::wheelRight, std::abs(x));
    } else {
        pointer.click(action.start, action.kind == Kind::rightClick ? XPointer::right : XPointer::left,
            action.kind == Kind::doubleClick ? 2 : 1);
    }
}

void DesktopAction::send(int pid, const std::stop_token &stop) const
{
    XDisplay display;
    if (!display.canSendInput())
        throw DesktopPermission(DesktopPermission::Kind::input);
    InputTarget target(display, pid, stop);
    // The wait for an earlier action can have been long.
    target.send(InputTarget::Free::none, [] { return true; });
    activate(pid);
    // The bounds or the focus are asked for next, so the window gets a moment to come forward.
    std::this_thread::sleep_for(250ms);
    // `read` never leaves the symbols of a text or a key empty, so an empty list means the
    // pointer.
    symbols.isEmpty() ? sendPointer(*this, target) : sendKeys(*this, target);
}

void DesktopAction::activate(int pid)
{
    if (!XDisplay().activate(pid))
        throw Problem(u"Could not activate app."_s);
}

DesktopAction::Screenshot DesktopAction::screenshot(int pid)
{
    XDisplay display;
    const XDisplay::Window window = frontWindow(display, pid);
    // Picture and bounds belong to the same lookup of the window, so they describe one and the
    // same.
    return {display.capture(window), window.bounds};
}
