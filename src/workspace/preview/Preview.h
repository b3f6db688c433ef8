#pragma once

#include "workspace/preview/BuildRequest.h"

/// What is done with the previews of a site.
class Preview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(BuildRequest *build READ build CONSTANT)

public:
    Preview(Core &core, RightPane &pane) : m_build(core, pane) {}

    BuildRequest *build() { return &m_build; }

private:
    BuildRequest m_build;
};
