/*
 * Tells whether keys would land in a password field or a terminal, by walking the accessibility
 * tree of a process. The constructor turns accessibility on and refuses a program that needs a new
 * start first. `haveFocus` searches the tree only when the focus has moved, and otherwise asks the
 * fields it knows for their present state. A search that ran out of time without finding the focus
 * counts as a yes.
 */
#include "engine/computer/GuardedFields.h"

#include "base/Problem.h"

#include <QDeadlineTimer>
#include <QFile>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static bool wouldShowThemAfterANewStart(int pid)
{
    QFile file(u"/proc/%1/maps"_s.arg(pid));
    // A list that can't be read counts as empty, and the process is then not refused.
    const QByteArray mapped = file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    // Chromium, and what is built on it, keeps its pages to itself even when accessibility is on.
    const bool isChromium = mapped.contains("/resources.pak\n");
    return mapped.contains("/libQt5Gui.") || mapped.contains("/libQt6Gui.") ||
           (mapped.contains("/libatk-bridge-") && !isChromium);
}

GuardedFields::GuardedFields(int pid) : m_pid(pid)
{
    // Firefox and programs of Qt look only at their start whether it is on.
    AccessibilityBus::enable();
    const QList<AccessibilityBus::Application> shown = m_bus.applications();
    // A process that the service already lists passes, whatever libraries it has loaded.
    if (std::ranges::find(shown, pid, &AccessibilityBus::Application::pid) == shown.end() &&
        wouldShowThemAfterANewStart(pid))
        throw Problem(u"This app hides its password fields until it is started again. Ask the user to do that."_s);
}

bool GuardedFields::haveFocus(quint32 focusedWindow)
{
    const auto hasFocus = [this](
                              const AccessibleNode &node) { return m_bus.states(node).has(AccessibleStates::focused); };
    // `m_focused` may be empty, and `all_of` is then true: a search that found no focus is
    // repeated only for another window.
    if (std::exchange(m_searchedWindow, focusedWindow) != focusedWindow || !std::ranges::all_of(m_focused, hasFocus))
        search();
    return m_isFocusUnknown || std::ranges::any_of(m_fields, hasFocus);
}

void GuardedFields::search()
{
    // Breadth first and of each only so many, so that a long list does not use up the time.
    static constexpr qsizetype mostChildren = 200, mostAtOnce = 20;
    m_fields.clear();
    m_focused.clear();
    const std::optional<AccessibleNode> application = m_bus.application(m_pid);
    if (!application)
        return;
    const AccessibleStates::State shown = m_bus.shownState(*application);
    QList<AccessibleNode> waiting = m_bus.children(*application, mostChildren);
    for (const QDeadlineTimer end(4s); !waiting.isEmpty() && !end.hasExpired();) {
        const QList<AccessibleNode> nodes = waiting.first(std::min(waiting.size(), mostAtOnce));
        waiting.remove(0, nodes.size());
        const QList<AccessibilityBus::Glance> glances = m_bus.glanceAt(nodes);
        for (qsizetype index = 0; index < nodes.size(); ++index) {
            const auto &[states, role, childCount] = glances[index];
            // Drops the node with everything below it, so hidden pages cost no time.
            if (!states.has(shown))
                continue;
            if (states.has(AccessibleStates::focused))
                m_focused += nodes[index];
            // A guarded field is not searched inside. A child count of 0 saves a question to the
            // bus.
            if (role == AccessibleRole::passwordText || role == AccessibleRole::terminal)
                m_fields += nodes[index];
            else if (childCount > 0)
                waiting += m_bus.children(nodes[index], mostChildren);
        }
    }
    m_isFocusUnknown = !waiting.isEmpty() && m_focused.isEmpty();
}
