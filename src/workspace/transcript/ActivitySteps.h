#pragma once

#include <QDateTime>
#include <QObject>
#include <qqmlintegration.h>
#include <QVariantMap>

class RightPane;
struct Core;

/// What the transcript shows of tool calls beside what is stored with them: which wait for the user, and since when
/// each command runs.
class ActivitySteps : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QStringList pending READ pendingStepIDs NOTIFY changed)
    /// Dates by the ids of the steps.
    Q_PROPERTY(QVariantMap commandStarts READ runningCommandStarts NOTIFY changed)

public:
    ActivitySteps(Core &core, RightPane &pane);

    QStringList pendingStepIDs() const;
    QVariantMap runningCommandStarts() const;

    /// Shows a file that a step names, relative to the project.
    Q_INVOKABLE void openActivityFile(const QString &path);

signals:
    void changed();

private:
    Core &m_core;
    RightPane &m_pane;
};
