/*
 * Keeps a list of the tips whose items are under the pointer and runs one timer for all of them.
 * Entering or leaving an item hides the bubble and starts the wait again; when it ends, the
 * deepest item in the tree gets a new bubble. The window's events pass through a filter that only
 * watches them.
 */
#include "ui/controls/Tips.h"

#include <QQmlComponent>
#include <QQmlEngine>

using namespace Qt::StringLiterals;

static constexpr int tipDelayMs = 600;

static int depthOf(const QQuickItem *item)
{
    return item ? depthOf(item->parentItem()) + 1 : 0;
}

void Tips::add(QObject *tip, QQuickItem *item)
{
    m_underPointer.append({tip, item});
    connect(tip, &QObject::destroyed, this, &Tips::remove, Qt::UniqueConnection);
    if (item->window())
        item->window()->installEventFilter(this);
    if (!m_sinceMove.isValid())
        m_sinceMove.start();
    // An item that appears under a resting pointer gets no tip until the pointer moves.
    m_isPointedAt = m_sinceMove.elapsed() < 100;
    waitAgain();
}

void Tips::remove(QObject *tip)
{
    // Whatever is left, such as the tip of an item around this one, waits its full time again.
    if (m_underPointer.removeIf([tip](const Candidate &candidate) { return candidate.tip == tip; }))
        waitAgain();
}

void Tips::waitAgain()
{
    hide();
    if (!m_underPointer.isEmpty() && m_isPointedAt)
        m_pause.start(tipDelayMs, this);
}

void Tips::hide()
{
    m_pause.stop();
    if (m_bubble)
        std::exchange(m_bubble, nullptr)->deleteLater();
}

bool Tips::eventFilter(QObject *, QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::MouseButtonPress || type == QEvent::KeyPress || type == QEvent::Wheel)
        hide();
    if (type == QEvent::MouseMove) {
        m_sinceMove.start();
        // Only the first move starts the wait. Later ones neither prolong it nor bring back a tip
        // that a click has hidden.
        if (!std::exchange(m_isPointedAt, true))
            waitAgain();
    }
    return false;
}

void Tips::timerEvent(QTimerEvent *)
{
    // A QBasicTimer would go on firing.
    m_pause.stop();
    // The list is not empty here, since removing the last tip stops the timer.
    const Candidate innermost =
        std::ranges::max(m_underPointer, {}, [](const Candidate &each) { return depthOf(each.item); });
    if (!innermost.item || !innermost.item->window() || !innermost.item->isVisible())
        return;
    QQuickItem *scene = innermost.item->window()->contentItem();
    QQmlComponent maker(qmlEngine(innermost.tip), QUrl(u"qrc:/qt/qml/Brindlark/Ui/controls/TipBubble.qml"_s));
    m_bubble = qobject_cast<QQuickItem *>(maker.createWithInitialProperties({{u"parent"_s, QVariant::fromValue(scene)},
        {u"text"_s, innermost.tip->property("text")}, {u"pointer"_s, innermost.tip->property("pointer")}}));
    if (!m_bubble)
        return;
    m_bubble->setParent(this);
    // What it says is no longer true.
    connect(innermost.tip, SIGNAL(textChanged()), m_bubble, SLOT(deleteLater()));
    connect(innermost.item, &QQuickItem::enabledChanged, m_bubble, &QObject::deleteLater);
}
