#pragma once

#include "workspace/tools/ToolCall.h"

class RightPane;
class SitePreview;
class TurnTools;
struct Core;

/// The tool by which the model uses the pages beside the chat, one allowed step at a time.
///
/// Nothing waits for a page to load, and nothing is locked: after each wait a call looks whether the page is still the
/// one that the user has allowed.
class BrowserTool
{
public:
    BrowserTool(Core &core, TurnTools &tools, RightPane &pane, SitePreview &site);

private:
    struct Allowed;

    Task<QJsonObject> browse(ToolCall call);
    Task<QString> open(ToolCall call);
    Task<QString> preview(ToolCall call);
    Task<QString> listTabs(ToolCall call);
    Task<QString> switchTab(ToolCall call);
    Task<QString> navigate(ToolCall call);
    Task<QString> runInPage(ToolCall call);
    Task<QJsonObject> screenshot(ToolCall call);

    Task<Allowed> askForPage(ToolCall call, QString consequence);
    QUrl settledUrl() const;
    bool isStillWanted(const ToolCall &call, const Allowed &allowed) const;

    Core &m_core;
    RightPane &m_pane;
    SitePreview &m_site;
};
