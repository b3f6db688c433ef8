#pragma once

#include "workspace/preview/BuildRequest.h"
#include "workspace/preview/ElementPicker.h"
#include "workspace/preview/FixRequest.h"
#include "workspace/preview/SitePreview.h"

/// The previews of the project's site, and what is done with them.
class Preview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(SitePreview *site READ site CONSTANT)
    Q_PROPERTY(BuildRequest *build READ build CONSTANT)
    Q_PROPERTY(FixRequest *fix READ fix CONSTANT)
    Q_PROPERTY(ElementPicker *picker READ picker CONSTANT)

public:
    Preview(Core &core, RightPane &pane)
        : m_site(core, pane)
        , m_build(core, pane, m_site)
        , m_fix(core)
        , m_picker(core, pane)
    {
    }

    SitePreview *site() { return &m_site; }
    BuildRequest *build() { return &m_build; }
    FixRequest *fix() { return &m_fix; }
    ElementPicker *picker() { return &m_picker; }

private:
    SitePreview m_site;
    BuildRequest m_build;
    FixRequest m_fix;
    ElementPicker m_picker;
};
