#pragma once

#include "platform/apps/AccessibilityBus.h"

/// The password fields that a process shows, as far as it tells the accessibility service of them. Waits for it.
class PasswordFields
{
public:
    /// Turns accessibility on. Throws a Problem when the process was started without it, and so hides its fields.
    explicit PasswordFields(int pid);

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
    /// The time was up before anything with the focus was found, so it may be a password field.
    bool m_isFocusUnknown = false;
};
