/*
 * Asks other programs about their controls, and works them, by D-Bus calls on the accessibility
 * bus. Questions about a node go through ask(), which counts and sends them; answerOf() then waits
 * and takes out the first value. Plain values are converted by QVariant, while structures and
 * lists pass through readAs(), which checks their signature first. An error or a timeout becomes
 * an empty value, zero, false or nullopt, so callers can't tell it from an empty answer. Only the
 * address of the bus and the switch that enables it are asked of the session bus.
 */
#include "platform/apps/AccessibilityBus.h"

#include <QDBusArgument>
#include <QDBusMessage>

#include <array>
#include <atomic>

using namespace Qt::StringLiterals;

static constexpr int callTimeout = 250;
// The first call to the session starts the service.
static constexpr int sessionTimeout = 2'000;

static constexpr auto accessible = "org.a11y.atspi.Accessible";
static constexpr auto properties = "org.freedesktop.DBus.Properties";

// Shared by all objects of the class, which may work on different threads.
static std::atomic<int> madeCalls = 0;

static QDBusMessage questionTo(
    const AccessibleNode &node, const char *interface, const char *method, const QVariantList &arguments)
{
    QDBusMessage question = QDBusMessage::createMethodCall(
        node.service, node.path, QString::fromLatin1(interface), QString::fromLatin1(method));
    question.setArguments(arguments);
    return question;
}

// Waits for it. Invalid after an error.
static QVariant answerOf(QDBusPendingCall call)
{
    call.waitForFinished();
    const QVariant value = call.isError() ? QVariant() : call.reply().arguments().value(0);
    // A property comes wrapped in a variant of its own, the result of a plain method does not. One
    // layer is taken off here, so callers treat both alike.
    return value.metaType() == QMetaType::fromType<QDBusVariant>() ? value.value<QDBusVariant>().variant() : value;
}

static QVariant askSession(const char *interface, const char *method, const QVariantList &arguments = {})
{
    const QDBusMessage question = questionTo({u"org.a11y.Bus"_s, u"/org/a11y/bus"_s}, interface, method, arguments);
    return answerOf(QDBusConnection::sessionBus().asyncCall(question, sessionTimeout));
}

// Reads one "(so)". The path needs a QDBusObjectPath, because D-Bus has a type for it that differs
// from a string. The lists in children() and details() are read through this too.
static const QDBusArgument &operator>>(const QDBusArgument &argument, AccessibleNode &node)
{
    QDBusObjectPath path;
    argument.beginStructure();
    argument >> node.service >> path;
    argument.endStructure();
    node.path = path.path();
    return argument;
}

// Gives nullopt unless the answer has exactly this signature. An error arrives as an invalid
// QVariant and fails the first test, before the signature is looked at. `signature` must fit T, as
// "a(so)" fits a list of nodes.
template <class T>
static std::optional<T> readAs(const QVariant &value, QStringView signature)
{
    // Any program can answer anything, and Qt does not check what it is asked to read.
    if (value.metaType() != QMetaType::fromType<QDBusArgument>() ||
        value.value<QDBusArgument>().currentSignature() != signature)
        return std::nullopt;
    T result;
    value.value<QDBusArgument>() >> result;
    return result;
}

static QDBusConnection connectToAccessibility()
{
    QString address = qEnvironmentVariable("AT_SPI_BUS_ADDRESS");
    // The environment comes first, and saves the question to the session. Without any address the
    // connection is an unconnected one, on which each call fails at once.
    if (address.isEmpty())
        address = askSession("org.a11y.Bus", "GetAddress").toString();
    // Qt keeps one connection for each name. The address differs when the bus has been started anew.
    return address.isEmpty() ? QDBusConnection(QString()) : QDBusConnection::connectToBus(address, address);
}

AccessibilityBus::AccessibilityBus() : m_bus(connectToAccessibility()) {}

bool AccessibilityBus::isEnabled()
{
    return m_bus.isConnected() && askSession(properties, "Get", {u"org.a11y.Status"_s, u"IsEnabled"_s}).toBool();
}

void AccessibilityBus::enable()
{
    // Set expects its value as a variant. A bare `true` would go out as a boolean, which is
    // another signature.
    askSession(properties, "Set", {u"org.a11y.Status"_s, u"IsEnabled"_s, QVariant::fromValue(QDBusVariant(true))});
}

int AccessibilityBus::callCount()
{
    return madeCalls;
}

QVariant AccessibilityBus::call(
    const AccessibleNode &node, const char *interface, const char *method, const QVariantList &arguments)
{
    return answerOf(ask(node, interface, method, arguments));
}

QDBusPendingCall AccessibilityBus::ask(
    const AccessibleNode &node, const char *interface, const char *method, const QVariantList &arguments)
{
    // Counted when it is sent, so calls that fail or time out are included.
    ++madeCalls;
    return m_bus.asyncCall(questionTo(node, interface, method, arguments), callTimeout);
}

QVariant AccessibilityBus::property(const AccessibleNode &node, const char *interface, const char *name)
{
    return call(node, properties, "Get", {QString::fromLatin1(interface), QString::fromLatin1(name)});
}

QList<AccessibilityBus::Application> AccessibilityBus::applications()
{
    const AccessibleNode desktop{u"org.a11y.atspi.Registry"_s, u"/org/a11y/atspi/accessible/root"_s};
    const AccessibleNode daemon{u"org.freedesktop.DBus"_s, u"/org/freedesktop/DBus"_s};
    QList<Application> applications;
    // The bus daemon tells which process owns a name. One that has just quit gives 0 and is left
    // out. With 30 programs this takes 32 calls: the count, the list and 30 process numbers.
    for (const AccessibleNode &node : children(desktop, 1'000)) {
        if (const int pid = call(daemon, "org.freedesktop.DBus", "GetConnectionUnixProcessID", {node.service}).toInt())
            applications += Application{pid, node};
    }
    return applications;
}

std::optional<AccessibleNode> AccessibilityBus::application(int pid)
{
    // A program with two toolkits is there twice, and only one has windows.
    for (const Application &application : applications()) {
        // The children of an application are its windows, so a program that has none open is not
        // found.
        if (application.pid == pid && property(application.node, accessible, "ChildCount").toInt() > 0)
            return application.node;
    }
    return std::nullopt;
}

AccessibleStates::State AccessibilityBus::shownState(const AccessibleNode &application)
{
    // GTK 4 never calls a control showing; GTK 3 calls the items of closed menus visible.
    const auto tell = [&](const char *name) {
        return property(application, "org.a11y.atspi.Application", name).toString();
    };
    // The dot keeps a version such as "40.1" from passing as 4. The version is asked only of GTK.
    const bool isGtk4 = tell("ToolkitName").toUpper() == u"GTK" && tell("Version").startsWith("4."_L1);
    return isGtk4 ? AccessibleStates::visible : AccessibleStates::showing;
}

static AccessibleStates statesIn(const QVariant &answer)
{
    // The states come as 32-bit words, and the first holds the numbers 0 to 31, which covers all
    // that State names. An answer without words gives no states.
    return {readAs<QList<uint>>(answer, u"au").value_or(QList<uint>()).value(0)};
}

AccessibleStates AccessibilityBus::states(const AccessibleNode &node)
{
    return statesIn(call(node, accessible, "GetState"));
}

QList<AccessibilityBus::Glance> AccessibilityBus::glanceAt(const QList<AccessibleNode> &nodes)
{
    // All questions are sent before the first answer is awaited, so the waits overlap. For 20
    // nodes that is 60 questions, and the timeout of each runs from its sending.
    QList<std::array<QDBusPendingCall, 3>> answers;
    for (const AccessibleNode &node : nodes)
        answers += {ask(node, accessible, "GetState"), ask(node, accessible, "GetRole"),
            ask(node, properties, "Get", {QString::fromLatin1(accessible), u"ChildCount"_s})};
    QList<Glance> glances;
    // Each node gets its entry, in the order given, so callers can match them by index. One that
    // does not answer has no states, role 0 and no children.
    for (const auto &[states, role, childCount] : answers)
        glances += {statesIn(answerOf(states)), AccessibleRole(answerOf(role).toUInt()), answerOf(childCount).toInt()};
    return glances;
}

QString AccessibilityBus::roleName(const AccessibleNode &node)
{
    return call(node, accessible, "GetRoleName").toString();
}

std::optional<AccessibleDetails> AccessibilityBus::details(const AccessibleNode &node)
{
    // All are asked before the first is awaited. Qt's programs don't answer GetAll.
    const auto get = [&](const QString &name) {
        return ask(node, properties, "Get", {QString::fromLatin1(accessible), name});
    };
    const QDBusPendingCall role = ask(node, accessible, "GetRole"), name = get(u"Name"_s),
                           description = get(u"Description"_s), identifier = get(u"AccessibleId"_s),
                           relations = ask(node, accessible, "GetRelationSet");
    // Without role, name or description the node counts as gone. A missing identifier or relation
    // set only leaves its part empty. Calling answerOf() again costs no second question, because
    // the finished call keeps its reply.
    if (!answerOf(role).isValid() || !answerOf(name).isValid() || !answerOf(description).isValid())
        return std::nullopt;
    AccessibleDetails details{AccessibleRole(answerOf(role).toUInt()), answerOf(name).toString(),
        answerOf(description).toString(), answerOf(identifier).toString()};

    static constexpr uint labelledBy = 2;
    using Relations = QList<std::pair<uint, QList<AccessibleNode>>>;
    for (const auto &[kind, targets] : readAs<Relations>(answerOf(relations), u"a(ua(so))").value_or(Relations())) {
        // The label is asked only while there is no name. If the node's own is empty and the
        // relation 2 points to a label named "User", the name becomes "User", and later relations
        // are passed over.
        if (details.name.isEmpty() && kind == labelledBy && !targets.isEmpty())
            details.name = property(targets.first(), accessible, "Name").toString();
    }
    return details;
}

QString AccessibilityBus::placeholder(const AccessibleNode &node)
{
    const auto attributes = readAs<QMap<QString, QString>>(call(node, accessible, "GetAttributes"), u"a{ss}");
    return attributes ? attributes->value(u"placeholder-text"_s) : QString();
}

QString AccessibilityBus::text(const AccessibleNode &node, int mostCharacters)
{
    // The labels of GTK 4 give nothing for a range that ends at -1.
    const int count = std::min(property(node, "org.a11y.atspi.Text", "CharacterCount").toInt(), mostCharacters);
    return count > 0 ? call(node, "org.a11y.atspi.Text", "GetText", {0, count}).toString() : QString();
}

QRect AccessibilityBus::bounds(const AccessibleNode &node)
{
    // It has to be a uint, because D-Bus treats a signed number as a different type.
    static constexpr uint onScreen = 0;
    return readAs<QRect>(call(node, "org.a11y.atspi.Component", "GetExtents", {onScreen}), u"(iiii)").value_or(QRect());
}

std::optional<AccessibleNode> AccessibilityBus::parent(const AccessibleNode &node)
{
    return readAs<AccessibleNode>(property(node, accessible, "Parent"), u"(so)");
}

QList<AccessibleNode> AccessibilityBus::children(const AccessibleNode &node, qsizetype most)
{
    const int count = property(node, accessible, "ChildCount").toInt();
    if (count <= 0)
        return {};
    // GetChildren has no limit, so it is used only when the count is within `most`. With a limit
    // of 50, a list of 30 takes two calls, and a table of a million cells takes 51.
    if (count <= most)
        return readAs<QList<AccessibleNode>>(call(node, accessible, "GetChildren"), u"a(so)")
            .value_or(QList<AccessibleNode>());

    // A table would make an object for each of its million cells.
    QList<AccessibleNode> children;
    while (children.size() < most) {
        // The size is narrowed to int, because a 64-bit index would go out as another D-Bus type.
        const auto child =
            readAs<AccessibleNode>(call(node, accessible, "GetChildAtIndex", {int(children.size())}), u"(so)");
        // Stopping at the first failure means that a program that hangs costs one timeout here,
        // not one for each child.
        if (!child)
            break;
        children += *child;
    }
    return children;
}

bool AccessibilityBus::press(const AccessibleNode &node)
{
    // Not simply the first action, which can be "SetFocus".
    static const QStringList presses{u"click"_s, u"press"_s, u"toggle"_s, u"jump"_s};
    static constexpr auto action = "org.a11y.atspi.Action";
    // The limit bounds the wait, since each name is a call of its own: at most ten calls, with the
    // count and the action itself.
    const int count = std::min(property(node, action, "NActions").toInt(), 8);
    for (int index = 0; index < count; ++index) {
        // The first action with a fitting name decides, and no other is tried if the program
        // declines it. False can also mean that the answer came too late, so the press may still
        // have happened.
        if (presses.contains(call(node, action, "GetName", {index}).toString(), Qt::CaseInsensitive))
            return call(node, action, "DoAction", {index}).toBool();
    }
    return false;
}

bool AccessibilityBus::setText(const AccessibleNode &node, const QString &text)
{
    // Replaces all that the field holds. As in press(), false after a timeout does not prove that
    // nothing changed.
    return call(node, "org.a11y.atspi.EditableText", "SetTextContents", {text}).toBool();
}
