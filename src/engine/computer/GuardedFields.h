#pragma once

#include "platform/apps/AccessibilityBus.h"

/// The fields of a process into which nothing may be typed: those for passwords, and terminals, which many editors have
/// inside. Known as far as it tells the accessibility service of them. Waits for it.
class GuardedFields
{
public:
    /// Turns accessibility on. Throws a Problem when the process was started without it, and so hides its fields.
    explicit GuardedFields(int pid);

    /// They are searched for anew whenever the focus has moved: a sign-in shows its field only after the name.
    bool haveFocus(quint32 focusedWindow);

private:
    void search();

    int m_pid;
    AccessibilityBus m_bus;
    quint32 m_searchedWindow = 0;
    QList<AccessibleNode> m_fields;
    /// What had the focus at the latest search.
    QList<AccessibleNode> m_focused;
    /// The time was up before anything with the focus was found, so it may be such a field.
    bool m_isFocusUnknown = false;
};
