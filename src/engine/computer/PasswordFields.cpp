#include "engine/computer/PasswordFields.h"

#include <QDeadlineTimer>

using namespace std::chrono_literals;

bool PasswordFields::haveFocus(quint32 focusedWindow)
{
    if (std::exchange(m_searchedWindow, focusedWindow) != focusedWindow)
        search();
    return std::ranges::any_of(
        m_fields, [this](const AccessibleNode &field) { return m_bus.states(field).has(AccessibleStates::focused); });
}

void PasswordFields::search()
{
    // Breadth first and of each only so many, so that a long list does not use up the time.
    static constexpr qsizetype mostChildren = 200;
    m_fields.clear();
    const std::optional<AccessibleNode> application = m_bus.application(m_pid);
    if (!application)
        return;
    const AccessibleStates::State shown = m_bus.shownState(*application);
    QList<AccessibleNode> waiting = m_bus.children(*application, mostChildren);
    for (const QDeadlineTimer end(4s); !waiting.isEmpty() && !end.hasExpired();) {
        const AccessibleNode node = waiting.takeFirst();
        if (!m_bus.states(node).has(shown))
            continue;
        if (m_bus.role(node) == AccessibleRole::passwordText)
            m_fields += node;
        else
            waiting += m_bus.children(node, mostChildren);
    }
}
