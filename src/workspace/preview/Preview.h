#pragma once

#include "workspace/preview/BuildRequest.h"
#include "workspace/preview/ElementPicker.h"
#include "workspace/preview/FixRequest.h"

/// What is done with the previews of a site.
class Preview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(BuildRequest *build READ build CONSTANT)
    Q_PROPERTY(FixRequest *fix READ fix CONSTANT)
    Q_PROPERTY(ElementPicker *picker READ picker CONSTANT)

public:
    Preview(Core &core, RightPane &pane) : m_build(core, pane), m_fix(core), m_picker(core, pane) {}

    BuildRequest *build() { return &m_build; }
    FixRequest *fix() { return &m_fix; }
    ElementPicker *picker() { return &m_picker; }

private:
    BuildRequest m_build;
    FixRequest m_fix;
    ElementPicker m_picker;
};
