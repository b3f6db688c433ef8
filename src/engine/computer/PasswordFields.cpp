/*
 * Finds the password fields in the accessibility tree of a process and tells whether one of them
 * has the focus. `haveFocus` starts a new `search` only when the window or what had the focus has
 * changed, and asks the fields found for their present state.
 */
#include "engine/computer/PasswordFields.h"

#include <QDeadlineTimer>

using namespace std::chrono_literals;

bool PasswordFields::haveFocus(quint32 focusedWindow)
{
    const auto hasFocus = [this](
                              const AccessibleNode &node) { return m_bus.states(node).has(AccessibleStates::focused); };
    // The window is stored before the search, so it is not searched again while the nodes noted in
    // `m_focused` keep the focus.
    if (std::exchange(m_searchedWindow, focusedWindow) != focusedWindow || !std::ranges::all_of(m_focused, hasFocus))
        search();
    return std::ranges::any_of(m_fields, hasFocus);
}

void PasswordFields::search()
{
    // Breadth first and of each only so many, so that a long list does not use up the time.
    static constexpr qsizetype mostChildren = 200;
    m_fields.clear();
    m_focused.clear();
    const std::optional<AccessibleNode> application = m_bus.application(m_pid);
    if (!application)
        return;
    const AccessibleStates::State shown = m_bus.shownState(*application);
    QList<AccessibleNode> waiting = m_bus.children(*application, mostChildren);
    for (const QDeadlineTimer end(4s); !waiting.isEmpty() && !end.hasExpired();) {
        const AccessibleNode node = waiting.takeFirst();
        const AccessibleStates states = m_bus.states(node);
        // Leaves out everything below a node that is not shown.
        if (!states.has(shown))
            continue;
        if (states.has(AccessibleStates::focused))
            m_focused += node;
        if (m_bus.role(node) == AccessibleRole::passwordText)
            m_fields += node;
        else
            waiting += m_bus.children(node, mostChildren);
    }
}
