#pragma once

#include "workspace/attachments/ChatSources.h"
#include "workspace/attachments/SourceChips.h"
#include "workspace/attachments/SourceImports.h"
#include "workspace/attachments/SourceReview.h"
#include "workspace/attachments/SourceSearch.h"

/// What the user gives the model to read beside a message.
class Attachments : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(SourceImports *imports READ imports CONSTANT)
    Q_PROPERTY(SourceReview *review READ review CONSTANT)
    Q_PROPERTY(SourceChips *chips READ chips CONSTANT)
    Q_PROPERTY(ChatSources *sources READ sources CONSTANT)
    Q_PROPERTY(SourceSearch *search READ search CONSTANT)

public:
    Attachments(Core &core, RightPane &pane) : m_core(core), m_pane(pane) {}

    SourceImports *imports() { return &m_imports; }
    SourceReview *review() { return &m_review; }
    SourceChips *chips() { return &m_chips; }
    ChatSources *sources() { return &m_sources; }
    SourceSearch *search() { return &m_search; }

private:
    Core &m_core;
    RightPane &m_pane;
    SourceImports m_imports{m_core};
    SourceReview m_review{m_core, m_imports};
    SourceChips m_chips{m_core, m_review};
    ChatSources m_sources{m_core, m_pane, m_review};
    SourceSearch m_search{m_sources};
};
