#pragma once

#include "engine/changes/GitChanges.h"

#include <QObject>
#include <qqmlintegration.h>

class RightPane;
struct Core;

/// What the views of changes ask about the project on the screen. Each holds a LiveSummary of its own.
class Changes : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    Changes(Core &core, RightPane &pane);

    /// Empty while there is no folder, or it can't be used.
    QString root() const;
    /// The files of the sites that are previewed, then those that the agent has saved in this chat.
    QStringList reviewFiles() const;
    QList<SavedEdit> savedEdits() const;

    /// Has all views of the project's files read again.
    Q_INVOKABLE void refresh();
    /// True when the folder can be used now.
    Q_INVOKABLE bool resolveProject();

signals:
    /// The root or its files may have changed.
    void outdated();

private:
    Core &m_core;
    RightPane &m_pane;
};
