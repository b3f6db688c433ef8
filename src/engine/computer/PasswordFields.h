#pragma once

#include "platform/apps/AccessibilityBus.h"

/// The password fields that a process shows, as far as it tells the accessibility service of them. Waits for it.
class PasswordFields
{
public:
    explicit PasswordFields(int pid) : m_pid(pid) {}

    /// They are searched for anew whenever the window with the keyboard focus is another one than before.
    bool haveFocus(quint32 focusedWindow);

private:
    void search();

    int m_pid;
    AccessibilityBus m_bus;
    quint32 m_searchedWindow = 0;
    QList<AccessibleNode> m_fields;
};
