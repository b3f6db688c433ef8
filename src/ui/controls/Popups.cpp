#include "ui/controls/Popups.h"

#include <QCoreApplication>
#include <QQuickWindow>

static bool holds(const QQuickItem *frame, const QQuickItem *item)
{
    return frame && item && (frame == item || frame->isAncestorOf(item));
}

// Under a modal popup, a button of another popup never hears that the pointer has left, and would stay lit.
static void endHover(QQuickItem *item)
{
    if (item->property("hovered").toBool()) {
        QHoverEvent left(QEvent::HoverLeave, QPointF(), QPointF(), QPointF());
        QCoreApplication::sendEvent(item, &left);
    }
    std::ranges::for_each(item->childItems(), &endHover);
}

bool Popups::isSheetOpen() const
{
    return std::ranges::any_of(m_open, [](const Entry &entry) { return entry.kind == Sheet; });
}

void Popups::enter(QObject *popup, Kind kind, QQuickItem *content, QQuickItem *opener)
{
    if (std::ranges::find(m_open, popup, &Entry::popup) != m_open.end())
        return;
    QQuickWindow *window = opener ? opener->window() : nullptr;
    Focus former{window ? window->activeFocusItem() : nullptr};
    // A button that was reached by Tab shows its ring again.
    if (former.item && former.item->property("visualFocus").toBool())
        former.reason = Qt::TabFocusReason;
    const auto around = std::ranges::find_if(m_open, [&](const Entry &open) { return holds(open.frame, former.item); });
    QObject *formerPopup = around == m_open.end() ? nullptr : around->popup;
    if (!m_open.isEmpty() && m_open.last().frame && popup->property("modal").toBool())
        endHover(m_open.last().frame);
    m_open.append({popup, kind, content->parentItem(), window, former, formerPopup});
    connect(popup, &QObject::destroyed, this, &Popups::leave, Qt::UniqueConnection);
    emit changed();
}

void Popups::leave(QObject *popup)
{
    const auto found = std::ranges::find(m_open, popup, &Entry::popup);
    if (found == m_open.end())
        return;
    const Entry closed = *found;
    m_open.erase(found);
    // An alert that a menu has opened outlives the menu, and gives the focus to whoever had it before both.
    for (Entry &open : m_open) {
        if (open.formerPopup == popup) {
            open.former = closed.former;
            open.formerPopup = closed.formerPopup;
        }
    }
    // First, because what had the focus may be disabled for as long as something is open.
    emit changed();
    giveBackFocus(closed);
}

void Popups::giveBackFocus(const Entry &closed) const
{
    if (!closed.window || !closed.former.item)
        return;
    // Qt leaves the focus with the window itself or with the frame of the popup below. Anything else has asked for it.
    const QQuickItem *now = closed.window->activeFocusItem();
    const auto below = std::ranges::find(m_open, closed.formerPopup, &Entry::popup);
    const bool isUnclaimed = !now || now == closed.window->contentItem() || holds(closed.frame, now) ||
                             (below != m_open.end() && now == below->frame);
    if (isUnclaimed && closed.former.item->isVisible())
        closed.former.item->forceActiveFocus(closed.former.reason);
}

void Popups::choose(QObject *row)
{
    QList<QPointer<QObject>> menus;
    for (const Entry &open : std::as_const(m_open)) {
        if (open.kind == Menu)
            menus.prepend(open.popup);
    }
    QMetaObject::invokeMethod(row, "triggered");
    for (const QPointer<QObject> &menu : std::as_const(menus)) {
        if (menu)
            QMetaObject::invokeMethod(menu, "close");
    }
}

bool Popups::isWriting(QQuickItem *focused)
{
    return focused && (focused->inherits("QQuickTextInput") ||
                          (focused->inherits("QQuickTextEdit") && !focused->property("readOnly").toBool()));
}
