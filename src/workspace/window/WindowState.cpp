#include "workspace/window/WindowState.h"

void WindowState::setError(const QString &sentence)
{
    if (m_error == sentence)
        return;
    m_error = sentence;
    emit errorChanged();
}
