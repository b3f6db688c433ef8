#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QUuid>

class ComputerUse;
class CurrentProject;
class Turn;
class WindowState;

/// Whether the user can let the agent use the computer now, and the answer to that offer.
class ComputerOffer : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    ComputerOffer(const WindowState &window, const CurrentProject &project, ComputerUse &computer, const Turn &turn);

    /// The turn that the offer is for. Null when there is none.
    Q_INVOKABLE QUuid computerUseContext() const;
    /// The user has agreed. That counts only while the offer is the same, because the question may belong to an earlier
    /// turn.
    Q_INVOKABLE void enableComputerUse(const QUuid &context);

private:
    const WindowState &m_window;
    const CurrentProject &m_project;
    ComputerUse &m_computer;
    const Turn &m_turn;
};
