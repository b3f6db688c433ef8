#pragma once

#include "workspace/browser/PageReading.h"

/// What is done with the pages beside the chat.
class Browser : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(PageReading *reading READ reading CONSTANT)

public:
    Browser(Core &core, RightPane &pane) : m_reading(core, pane) {}

    PageReading *reading() { return &m_reading; }

private:
    PageReading m_reading;
};
