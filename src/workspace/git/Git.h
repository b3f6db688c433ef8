#pragma once

#include "workspace/git/CloneState.h"
#include "workspace/git/GitPanelState.h"

/// The two sheets in which the user works with Git.
class Git : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(GitPanelState *panel READ panel CONSTANT)
    Q_PROPERTY(CloneState *clone READ clone CONSTANT)

public:
    explicit Git(Core &core) : m_core(core) {}

    GitPanelState *panel() { return &m_panel; }
    CloneState *clone() { return &m_clone; }

    /// Opens the panel, if there is a project and its folder is still the one that the user has chosen.
    Q_INVOKABLE void showGit();

private:
    Core &m_core;
    GitPanelState m_panel{m_core};
    CloneState m_clone{m_core};
};
