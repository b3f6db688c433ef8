#pragma once

#include "workspace/tabs/WebTab.h"

class RightPane;
class SitePreview;
struct Core;

/// What can be done for a preview whose site has to be built first.
class BuildRequest : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    BuildRequest(Core &core, RightPane &pane, SitePreview &site) : m_core(core), m_pane(pane), m_site(site) {}

    /// Adds the request to the user's message, once.
    Q_INVOKABLE void draft();
    /// Puts the built site in the place of this preview, if there is one and the agent is no longer at work.
    Q_INVOKABLE void lookForBuild(WebTab *preview);

private:
    Core &m_core;
    RightPane &m_pane;
    SitePreview &m_site;
};
