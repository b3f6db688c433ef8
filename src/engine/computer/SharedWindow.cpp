/*
 * Shares one window of a running program through the accessibility bus. `open` settles which
 * window it is, `read` lists its controls, and `apply` presses one or replaces its text. Reading
 * and applying both begin with `checkWindow`, which throws once the shared window is gone or
 * another has taken its place. `read` keeps the nodes behind the ids that it gives out, and
 * `apply` finds its control only through them, so an element lasts until the next read.
 */
#include "engine/computer/SharedWindow.h"

#include "base/Cell.h"
#include "base/Characters.h"
#include "base/inBackground.h"
#include "engine/computer/DesktopPermission.h"
#include "engine/computer/ShareableApps.h"
#include "platform/apps/XDisplay.h"

#include <QDeadlineTimer>
#include <QRegularExpression>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static constexpr qsizetype mostWindows = 16;
// Limits the controls that a reading describes and the nodes that wait for it, and also how far
// `liesIn` climbs.
static constexpr qsizetype mostVisited = 400;
static constexpr qsizetype mostListed = 100;

static const QString noWindow = u"Open a window in that app first."_s;
static const QString windowGone = u"The shared window is no longer available."_s;
static const QString controlChanged = u"The control changed. Inspect the window again."_s;

namespace {
struct AppWindow
{
    AccessibleNode node;
    AccessibleStates states;
};

// `elements` is what the model gets. `nodes` has only those with an action, as nothing else can be
// applied.
struct Reading
{
    QList<ComputerElement> elements;
    QHash<QUuid, AccessibleNode> nodes;
};
}

// Empty when the program does not answer.
static QList<AppWindow> windowsOf(AccessibilityBus &bus, const AccessibleNode &application)
{
    QList<AppWindow> windows;
    for (const AccessibleNode &node : bus.children(application, mostWindows))
        windows += AppWindow{node, bus.states(node)};
    return windows;
}

// No window of the application is active while the user is in ours.
static std::optional<AccessibleNode> modalOrActive(const QList<AppWindow> &windows)
{
    // The states are the outer loop, so a modal dialog wins over an active window that comes
    // before it in the list.
    for (const auto state : {AccessibleStates::modal, AccessibleStates::active}) {
        for (const AppWindow &window : windows) {
            if (window.states.has(AccessibleStates::showing) && window.states.has(state))
                return window.node;
        }
    }
    return std::nullopt;
}

// The bus does not know the server's windows, so title and place must tell.
static std::optional<AccessibleNode> mostLike(
    const std::optional<XDisplay::Window> &front, AccessibilityBus &bus, const QList<AppWindow> &windows)
{
    std::optional<AccessibleNode> best;
    std::pair<bool, int> leastDifference;
    for (const AppWindow &window : windows) {
        const std::optional<AccessibleDetails> details = bus.details(window.node);
        if (!details || !window.states.has(AccessibleStates::showing))
            continue;
        const QPoint distance = front ? bus.bounds(window.node).center() - front->bounds.center() : QPoint();
        // Pairs compare their first part first, and false is less than true. So the right title at
        // a distance of 300 beats a wrong one at 5, and the distance decides only between equals.
        // Without a front window all are (false, 0), and the first that is showing stays.
        const std::pair difference(front && details->name != front->title, distance.manhattanLength());
        if (!best || difference < leastDifference)
            std::tie(best, leastDifference) = std::pair(window.node, difference);
    }
    return best;
}

static SharedWindow::Place findFocusedWindow(const RunningApp &app)
{
    AccessibilityBus bus;
    if (!bus.isEnabled() || !ShareableApps::available(app) || !RunningApp::isAlive(app.pid))
        throw Problem(u"Check Brindlark’s Accessibility permission and choose an open app."_s);
    XDisplay display;
    const std::optional<XDisplay::Window> front = display.frontWindowOf(app.pid);
    const std::optional<AccessibleNode> application = bus.application(app.pid);
    // A front window is demanded only where there is an X display to ask.
    if (!application || (display.isOpen() && !front))
        throw Problem(noWindow);
    const QList<AppWindow> windows = windowsOf(bus, *application);
    std::optional<AccessibleNode> window = modalOrActive(windows);
    if (!window)
        window = mostLike(front, bus, windows);
    if (!window)
        throw Problem(noWindow);

    const QString title = nameOnOneLine(bus.details(*window).value_or(AccessibleDetails()).name);
    // A window without a title gives just the name of the app, with no separator left over.
    QStringList names{app.name.isEmpty() ? u"App"_s : app.name, Characters::first(240, title)};
    names.removeAll(QString());
    // The 0 for a missing front window makes `checkWindow` skip the comparison with X.
    return {names.join(u" · "_s), app.pid, *application, *window, bus.shownState(*application), front ? front->id : 0};
}

static void checkWindow(AccessibilityBus &bus, const SharedWindow::Place &place)
{
    if (!bus.isEnabled())
        throw DesktopPermission(DesktopPermission::Kind::controls);
    if (!RunningApp::isAlive(place.pid))
        throw Problem(windowGone);
    // The order of the windows still tells which was active last when the user has come back to ours.
    if (place.xWindow && XDisplay().frontWindowOf(place.pid).value_or(XDisplay::Window()).id != place.xWindow)
        throw Problem(windowGone);
    const QList<AppWindow> windows = windowsOf(bus, place.application);
    if (windows.isEmpty())
        throw Problem(noWindow);
    const auto shared = std::ranges::find(windows, place.window, &AppWindow::node);
    // While no window is modal or active, `value_or` gives the shared one, and the comparison
    // passes. Any other window that is modal or active ends the access, as the user then has
    // something else in front.
    if (shared == windows.end() || modalOrActive(windows).value_or(place.window) != place.window ||
        !shared->states.has(AccessibleStates::showing) || shared->states.has(AccessibleStates::iconified) ||
        shared->states.has(AccessibleStates::modal))
        throw Problem(windowGone);
}

static bool looksSensitive(const QString &text)
{
    // A dot stands for any character, so "one.time" finds "one-time" and "one time". The word
    // boundary lets "pin" match but not "pinned".
    static const QRegularExpression secret(
        u"(?i)password|passcode|one.time|verif(ication|y)|secure|token|secret|credit.card|debit.card|card.number|"
        u"pin\\b|"
        "cvv|cvc|private.key|api.key|recovery|login|log.in|sign.in|address.and.search"_s);
    return text.contains(secret);
}

// Empty for a role that keeps the name that the program gives it.
static QString roleForModel(AccessibleRole role, AccessibleStates states)
{
    switch (role) {
    case AccessibleRole::pushButton:
    case AccessibleRole::toggleButton:
        return u"AXButton"_s;
    case AccessibleRole::checkBox:
        return u"AXCheckBox"_s;
    case AccessibleRole::radioButton:
        return u"AXRadioButton"_s;
    case AccessibleRole::link:
        return u"AXLink"_s;
    case AccessibleRole::comboBox:
        return u"AXComboBox"_s;
    case AccessibleRole::text:
    case AccessibleRole::entry:
        // Text that can't be edited falls through to static text, which never gets an action.
        if (states.has(AccessibleStates::editable))
            return states.has(AccessibleStates::multiLine) ? u"AXTextArea"_s : u"AXTextField"_s;
        [[fallthrough]];
    case AccessibleRole::label:
    case AccessibleRole::staticText:
        return u"AXStaticText"_s;
    default:
        return {};
    }
}

// std::nullopt for a control that is withheld, with all inside it.
static std::optional<ComputerElement> describe(
    AccessibilityBus &bus, const AccessibleNode &node, AccessibleStates states, const QUuid &id)
{
    const std::optional<AccessibleDetails> details = bus.details(node);
    if (!details || details->role == AccessibleRole::passwordText)
        return std::nullopt;
    ComputerElement element{id, roleForModel(details->role, states), {}};
    QStringList labels{details->name, details->description};
    // A field without a name can still be labelled by its placeholder, which is then checked for
    // sensitive words too.
    if (details->role == AccessibleRole::text || details->role == AccessibleRole::entry)
        labels += bus.placeholder(node);
    // Put first, because the first label that remains becomes the one the model sees.
    if (element.role == u"AXStaticText")
        labels.prepend(bus.text(node, 4'096));
    // Looks at all labels before they are sorted out and cut, so a telling word after the 240th
    // character still withholds the control.
    if (looksSensitive(details->identifier + u' ' + labels.join(u' ')))
        return std::nullopt;

    // GTK 4 names every box after its class, such as "AdwGizmo", which would fill the list.
    static const QRegularExpression className(u"\\A([A-Z][a-z]+){2,}\\z"_s);
    labels.removeIf([&](const QString &label) {
        return label.trimmed().isEmpty() || (element.role.isEmpty() && label.contains(className));
    });
    element.label = Characters::first(240, labels.value(0));
    if (element.role.isEmpty() && !element.label.isEmpty())
        element.role = bus.roleName(node);
    static const QStringList pressed{u"AXButton"_s, u"AXCheckBox"_s, u"AXRadioButton"_s, u"AXLink"_s};
    // A control that is disabled or has no label gets no action. Combo boxes and text areas are
    // listed, but can't be acted on.
    if (!element.label.isEmpty() && states.has(AccessibleStates::sensitive))
        element.action = pressed.contains(element.role)   ? u"click"_s
                         : element.role == u"AXTextField" ? u"type"_s
                                                          : QString();
    return element;
}

static Reading readWindow(const SharedWindow::Place &place, const std::stop_token &stop)
{
    static const QStringList leaves{u"AXTextField"_s, u"AXTextArea"_s, u"AXStaticText"_s, u"AXComboBox"_s};
    AccessibilityBus bus;
    checkWindow(bus, place);
    Reading reading;
    QList<AccessibleNode> stack{place.window};
    const QDeadlineTimer end(4s);
    // Whichever limit is reached first, the reading keeps what it has found so far.
    for (int visited = 0; visited < mostVisited && reading.elements.size() < mostListed;) {
        if (stack.isEmpty() || end.hasExpired() || stop.stop_requested())
            break;
        const AccessibleNode node = stack.takeLast();
        // What another process embeds is not shared. The many items of closed menus don't count as visited.
        const AccessibleStates states = node.service == place.window.service ? bus.states(node) : AccessibleStates();
        // The empty states given to an embedded node fail here, so it is dropped with its
        // children.
        if (!states.has(place.shownState))
            continue;
        ++visited;
        const std::optional<ComputerElement> element = describe(bus, node, states, QUuid::createUuid());
        if (!element)
            continue;
        // The window itself is visited for its children, but not listed as a control.
        if (!element->label.isEmpty() && node != place.window)
            reading.elements += *element;
        if (!element->action.isEmpty())
            reading.nodes.insert(element->id, node);
        // Nothing below these is visited, which leaves more of the visits to other controls.
        if (leaves.contains(element->role))
            continue;
        // The limit shrinks as the stack grows, so no more than 400 nodes wait at a time.
        const QList<AccessibleNode> children = bus.children(node, mostVisited - stack.size());
        // Pushed in reverse, so that the first child is taken next. A with the children a1 and a2,
        // followed by B, is read as A, a1, a2, B.
        std::copy(children.crbegin(), children.crend(), std::back_inserter(stack));
    }
    // The window can have changed during the reading. This throws then, and nothing of what was
    // read gets out.
    checkWindow(bus, place);
    return reading;
}

static bool liesIn(AccessibilityBus &bus, const AccessibleNode &window, std::optional<AccessibleNode> node)
{
    // The limit ends a chain of parents that runs in a circle. A chain that stops before the
    // window leaves `node` empty, which equals no window.
    for (int depth = 0; node && node != window && depth < mostVisited; ++depth)
        node = bus.parent(*node);
    return node == window;
}

static void applyTo(const SharedWindow::Place &place, const std::optional<AccessibleNode> &node,
    const ComputerElement &element, const std::optional<QString> &text, const std::stop_token &stop)
{
    AccessibilityBus bus;
    checkWindow(bus, place);
    // Text goes only with "type", and no text only with "click". An empty text is still a text, so
    // it can clear a field.
    if (!node || !liesIn(bus, place.window, node) || element.action != (text ? "type"_L1 : "click"_L1))
        throw Problem(controlChanged);
    const AccessibleStates states = bus.states(*node);
    // The control is described anew under its old id and must equal what the model was told, in
    // role, label and action. A button that has turned from "Play" into "Pause" is refused.
    if (!states.has(place.shownState) || describe(bus, *node, states, element.id) != element)
        throw Problem(controlChanged);
    // The last point at which a stop still prevents the action.
    if (stop.stop_requested())
        throw Problem(u"Sharing stopped."_s);
    if (!(text ? bus.setText(*node, *text) : bus.press(*node)))
        throw Problem(u"The app did not accept the action."_s);
}

Task<std::unique_ptr<ComputerWindow>> SharedWindow::open(RunningApp app)
{
    const Place place = co_await inBackground(&findFocusedWindow, app);
    co_return std::unique_ptr<ComputerWindow>(new SharedWindow(place));
}

Task<QList<ComputerElement>> SharedWindow::read(std::stop_token stop)
{
    // Emptied before the wait, so that no control of an older reading can be applied while this
    // one runs or after it has failed.
    m_nodes.clear();
    const Reading reading = co_await inBackground(&readWindow, m_place, stop);
    m_nodes = reading.nodes;
    co_return reading.elements;
}

Task<> SharedWindow::apply(ComputerElement element, std::optional<QString> text, std::stop_token stop)
{
    // An id that is not from the latest read becomes std::nullopt, which `applyTo` reports as a
    // changed control.
    const auto node = m_nodes.contains(element.id) ? std::optional(m_nodes[element.id]) : std::nullopt;
    co_await inBackground(&applyTo, m_place, node, element, text, stop);
}
