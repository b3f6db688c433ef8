#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QStringList>

class RightPane;
struct Core;

/// What the transcript shows of tool calls beside what is stored with them: which wait for the user, and which commands
/// still run.
class ActivitySteps : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    ActivitySteps(Core &core, RightPane &pane) : m_core(core), m_pane(pane) {}

    QStringList pendingStepIDs() const;
    QStringList runningCommandIDs() const;

    /// Shows a file that a step names, relative to the project.
    Q_INVOKABLE void openActivityFile(const QString &path);

private:
    Core &m_core;
    RightPane &m_pane;
};
