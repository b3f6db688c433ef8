#pragma once

#include <QDBusConnection>
#include <QDBusPendingCall>
#include <QRect>

#include <optional>

/// An application, a window or a control on the accessibility bus.
struct AccessibleNode
{
    QString service;
    QString path;

    bool operator==(const AccessibleNode &) const = default;
};

/// By the numbers of AT-SPI, as far as we tell them apart.
enum class AccessibleRole : uint {
    checkBox = 7,
    comboBox = 11,
    label = 29,
    passwordText = 40,
    pushButton = 43,
    radioButton = 44,
    terminal = 60,
    text = 61,
    toggleButton = 62,
    entry = 79,
    link = 88,
    staticText = 116,
};

struct AccessibleStates
{
    /// By the numbers of AT-SPI.
    enum State {
        active = 1,
        editable = 7,
        focused = 12,
        iconified = 15,
        modal = 16,
        multiLine = 17,
        sensitive = 24,
        showing = 25,
        visible = 30,
    };

    /// None are set for a node that does not answer.
    quint32 bits = 0;

    bool has(State state) const { return bits & (1u << state); }
};

struct AccessibleDetails
{
    AccessibleRole role = {};
    /// Without one of its own, that of the label that stands beside it.
    QString name;
    QString description;
    /// What the program's developer calls it.
    QString identifier;
};

/// Reads and works the controls of other programs through AT-SPI. Nothing is cached.
///
/// Each call waits for the other program, at most for 250 ms, and then answers with nothing. So this belongs on a
/// worker thread. It connects when it is made.
class AccessibilityBus
{
public:
    AccessibilityBus();

    /// The bus answers, and the desktop has told programs to show themselves there.
    bool isEnabled();
    static void enable();

    struct Application
    {
        int pid = 0;
        AccessibleNode node;
    };
    QList<Application> applications();
    std::optional<AccessibleNode> application(int pid);
    /// The state that tells of this application's controls whether they are on the screen.
    AccessibleStates::State shownState(const AccessibleNode &application);

    AccessibleStates states(const AccessibleNode &node);
    struct Glance
    {
        AccessibleStates states;
        AccessibleRole role = {};
        int childCount = 0;
    };
    /// Of several controls of one program at once, which takes little longer than of one. More than some twenty could
    /// not be answered in time.
    QList<Glance> glanceAt(const QList<AccessibleNode> &nodes);
    QString roleName(const AccessibleNode &node);
    std::optional<AccessibleDetails> details(const AccessibleNode &node);
    QString placeholder(const AccessibleNode &node);
    /// The beginning of what a label or a field holds.
    QString text(const AccessibleNode &node, int mostCharacters);
    QRect bounds(const AccessibleNode &node);
    std::optional<AccessibleNode> parent(const AccessibleNode &node);
    /// The first ones.
    QList<AccessibleNode> children(const AccessibleNode &node, qsizetype most);

    /// Both tell whether the program has accepted it.
    bool press(const AccessibleNode &node);
    bool setText(const AccessibleNode &node, const QString &text);

    /// How many calls this process has made.
    static int callCount();

private:
    QVariant call(
        const AccessibleNode &node, const char *interface, const char *method, const QVariantList &arguments = {});
    QDBusPendingCall ask(
        const AccessibleNode &node, const char *interface, const char *method, const QVariantList &arguments = {});
    QVariant property(const AccessibleNode &node, const char *interface, const char *name);

    QDBusConnection m_bus;
};
