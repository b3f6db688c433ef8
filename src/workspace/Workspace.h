#pragma once

#include "workspace/window/WindowState.h"

/// Everything that is true right now, one object for each feature.
class Workspace : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(WindowState *window READ window CONSTANT)

public:
    Workspace();

    WindowState *window() { return &m_window; }

private:
    // Each is handed some of those above it.
    WindowState m_window;
};
