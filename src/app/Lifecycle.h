#pragma once

#include "platform/ChildProcess.h"

#include <optional>

class QQuickWindow;
class Workspace;

/// What the program does unasked: as its window appears, and before it ends.
class Lifecycle : public QObject
{
    Q_OBJECT

public:
    /// What the event loop returns when the installed program shall take the place of this one.
    static constexpr int restartCode = 75;

    explicit Lifecycle(Workspace &workspace);
    ~Lifecycle() override;

    /// From now on each appearance of the window brings the workspace up to date.
    void follow(QQuickWindow *window);

private:
    void endStartAfterFrame(QQuickWindow *window);
    void endStart();
    void begin();
    void endEvenWithoutDisplay();
    void tidyProjects();
    void save();
    void end();

    Workspace &m_workspace;
    std::optional<ChildProcess> m_tidying;
};
