#pragma once

#include "workspace/browser/BrowserTool.h"
#include "workspace/browser/PageReading.h"

/// What is done with the pages beside the chat.
class Browser : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(PageReading *reading READ reading CONSTANT)

public:
    Browser(Core &core, TurnTools &tools, RightPane &pane, SitePreview &site)
        : m_reading(core, pane)
        , m_tool(core, tools, pane, site)
    {
    }

    PageReading *reading() { return &m_reading; }

private:
    PageReading m_reading;
    BrowserTool m_tool;
};
