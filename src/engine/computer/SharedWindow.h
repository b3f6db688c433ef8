#pragma once

#include "engine/computer/ComputerWindow.h"
#include "platform/apps/AccessibilityBus.h"
#include "platform/apps/RunningApp.h"

#include <QHash>

#include <memory>

/// A window that is read and worked through the desktop's accessibility service.
class SharedWindow final : public ComputerWindow
{
public:
    /// Takes the application's focused window. Throws a Problem in words for the user.
    static Task<std::unique_ptr<ComputerWindow>> open(RunningApp app);

    QString name() const override { return m_place.name; }
    Task<QList<ComputerElement>> read(std::stop_token stop) override;
    Task<> apply(ComputerElement element, std::optional<QString> text, std::stop_token stop) override;

    /// All that a worker thread needs to find the window again.
    struct Place
    {
        QString name;
        int pid = 0;
        AccessibleNode application;
        AccessibleNode window;
        AccessibleStates::State shownState = AccessibleStates::showing;
        /// 0 without X11.
        quint32 xWindow = 0;
    };

private:
    explicit SharedWindow(Place place) : m_place(std::move(place)) {}

    const Place m_place;
    /// Those of the latest read that have an action.
    QHash<QUuid, AccessibleNode> m_nodes;
};
