#pragma once

#include <QBasicTimer>
#include <QElapsedTimer>
#include <QPointer>
#include <qqmlintegration.h>
#include <QQuickItem>
#include <QQuickWindow>

/// Shows the one tooltip there is, for the innermost `Tip` on which the pointer rests. A click, a key or the wheel
/// takes it away.
class Tips : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// The pointer has entered `item`, whose tooltip is the property `text` of `tip`.
    Q_INVOKABLE void add(QObject *tip, QQuickItem *item);
    Q_INVOKABLE void remove(QObject *tip);

private:
    struct Candidate
    {
        QObject *tip;
        QPointer<QQuickItem> item;
    };

    bool eventFilter(QObject *window, QEvent *event) override;
    void timerEvent(QTimerEvent *event) override;
    void waitAgain();
    void hide();

    QList<Candidate> m_underPointer;
    /// False while the pointer has not moved since the item came to lie under it.
    bool m_isPointedAt = true;
    QElapsedTimer m_sinceMove;
    QBasicTimer m_pause;
    QPointer<QQuickItem> m_bubble;
};
