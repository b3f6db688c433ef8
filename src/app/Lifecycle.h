#pragma once

#include <QObject>

class QQuickWindow;
class Workspace;

/// What the program does unasked: as its window appears, and before it ends.
class Lifecycle : public QObject
{
    Q_OBJECT

public:
    explicit Lifecycle(Workspace &workspace);
    ~Lifecycle() override;

    /// From now on each appearance of the window brings the workspace up to date.
    void follow(QQuickWindow *window);

private:
    void endStartAfterFrame(QQuickWindow *window);
    void begin();
    void endEvenWithoutDisplay();
    void tidyProjects();
    void keepDraft();
    void end();

    Workspace &m_workspace;
};
