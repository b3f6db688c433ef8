#pragma once

#include <QList>
#include <QObject>
#include <QPoint>

/// Keeps the agent's clicks out of our own windows, where one could approve the agent's own request.
///
/// A click is sent only while its app lies topmost at the point. But a window manager can hold it for a moment, and
/// then passes it to whatever lies there by then. So our windows take no press on those very pixels, up to as many as
/// were sent. The next one is the user's, who may want to stop the agent.
class StrayClicks : public QObject
{
public:
    /// In pixels of the X server.
    void expectAt(const QPoint &point, int presses = 1);
    void forget();

protected:
    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    QList<QPoint> m_points;
    bool m_wasStray = false;
};
