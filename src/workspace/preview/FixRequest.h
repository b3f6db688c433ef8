#pragma once

#include "workspace/tabs/TabSite.h"

struct Core;

/// Hands what is wrong with a previewed page to the agent.
class FixRequest : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    explicit FixRequest(Core &core) : m_core(core) {}

    /// Attaches the site's issue, once, and begins the message unless the user has written something.
    Q_INVOKABLE void askToFix(TabSite *site);

private:
    Core &m_core;
};
