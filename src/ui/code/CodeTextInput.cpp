/*
 * Turns keys, mouse, wheel and focus changes into a new selection or scroll position. Events come
 * in coordinates of the view. Subtracting `corner()` gives the place in the text that `m_layout`
 * understands, and adding it leads back. A press begins a selection, moves drag its end, and while
 * the pointer is outside, `m_dragScroll` runs until it returns or the button is released. Keys
 * move the same caret through `moveCaret()`, which also makes it visible, while a press hides it.
 */
#include "ui/code/CodeText.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QStyleHints>

bool CodeText::event(QEvent *event)
{
    // Before a shortcut of the window with the same keys.
    if (event->type() == QEvent::ShortcutOverride) {
        const auto *key = static_cast<QKeyEvent *>(event);
        // Qt sends an accepted override again as an ordinary key press, which then reaches
        // `keyPressEvent()`.
        event->setAccepted(key->matches(QKeySequence::Copy) || key->matches(QKeySequence::SelectAll));
        return event->isAccepted();
    }
    return TiledItem::event(event);
}

void CodeText::keyPressEvent(QKeyEvent *event)
{
    // Enter on the number pad carries `KeypadModifier`, so that one is let through. With Shift or
    // Ctrl the key doesn't press a label.
    const bool isReturn = (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) &&
                          !(event->modifiers() & ~Qt::KeypadModifier);
    const int row = m_selection.caret().row;
    if (event->matches(QKeySequence::SelectAll)) {
        selectAll();
    } else if (event->matches(QKeySequence::Copy)) {
        copy();
    } else if (isReturn && lookOf(row).labelIsButton) {
        emit labelPressed(row);
    } else if (!hasRow(0) || !moveCaret(*event)) {
        // An ignored key goes on to the items around this one. That happens to each key without
        // rows, except for the shortcuts above.
        event->ignore();
    }
}

bool CodeText::moveCaret(const QKeyEvent &key)
{
    const bool pages = key.key() == Qt::Key_PageUp || key.key() == Qt::Key_PageDown;
    // Those belong to the list in which a view of full height stands, and with Ctrl to the window.
    if (pages && (contentSize().height() <= height() || key.modifiers() & Qt::ControlModifier))
        return false;
    // The wheel has left the caret behind. The keys go on from what is in sight.
    const qreal formerY = m_layout.caretAt(m_selection.caret()).center().y();
    // Applies to a bare caret, because a selection must keep its ends for Shift and the arrows.
    // With the caret at 500 in the text and a corner at -600, it stands at -100, above the view.
    if (m_selection.isEmpty() && (formerY + corner().y() < 0 || formerY + corner().y() > height())) {
        // One row down, to pass over a row that the upper edge cuts. With rows of 20 at -5 and 15,
        // the point at 20 finds the second, which is whole.
        const CodePlace topmost = m_layout.placeAt(QPointF(m_style.gutterWidth, m_style.rowHeight) - corner());
        m_selection.select(topmost, topmost);
    }

    // One row of the former page stays in sight: 180 of a height of 200 with rows of 20. A view 30
    // high still moves by 20, not by 10.
    const qreal page = std::max<qreal>(height() - m_style.rowHeight, m_style.rowHeight);
    if (!m_selection.follow(key, page))
        return false;
    // The view moves as far as the caret does, so that the caret keeps its height on the screen
    // where there is room to scroll.
    if (pages)
        scrollTo(m_origin + QPointF(0, key.key() == Qt::Key_PageUp ? -page : page));
    bringIntoSight(m_layout.caretAt(m_selection.caret()));
    m_showsCaret = true;
    showSelection();
    return true;
}

void CodeText::mousePressEvent(QMouseEvent *event)
{
    if (!hasRow(0))
        return event->ignore();
    forceActiveFocus(Qt::MouseFocusReason);
    selects(*event);

    const QStyleHints *hints = QGuiApplication::styleHints();
    // Compares with the press just before, not with the first of the series, so a third click has
    // the whole interval again.
    const bool followsClick = event->timestamp() - m_clicks.time < quint64(hints->mouseDoubleClickInterval()) &&
                              (event->position() - m_clicks.point).manhattanLength() < hints->startDragDistance();
    m_clicks = {event->position(), event->timestamp(), followsClick ? m_clicks.count + 1 : 1};
    // The third press in a series selects rows, and so do all that follow it.
    const auto unit = m_clicks.count == 1   ? CodeSelection::Unit::character
                      : m_clicks.count == 2 ? CodeSelection::Unit::word
                                            : CodeSelection::Unit::row;

    const CodePlace place = m_layout.placeAt(event->position() - corner());
    if (event->modifiers() & Qt::ShiftModifier)
        m_selection.dragTo(place);
    else
        m_selection.pressAt(place, unit);
    m_showsCaret = false;
    showSelection();
}

void CodeText::mouseMoveEvent(QMouseEvent *event)
{
    if (!selects(*event))
        return;
    // Kept because `scrollTowardsPointer()` has no event to ask while the pointer rests outside.
    m_dragPoint = event->position();
    dragSelection();
    if (contains(m_dragPoint))
        m_dragScroll.stop();
    else if (!m_dragScroll.isActive())
        m_dragScroll.start();
}

void CodeText::mouseReleaseEvent(QMouseEvent *)
{
    m_dragScroll.stop();
    QClipboard *clipboard = QGuiApplication::clipboard();
    // On platforms with a selection clipboard, such as X11, a middle click pastes this. What was
    // copied with the keys stays as it is.
    if (clipboard->supportsSelection() && !m_selection.isEmpty())
        clipboard->setText(selectedText(), QClipboard::Selection);
}

void CodeText::dragSelection()
{
    if (!hasRow(0))
        return;
    // Read before `dragTo()` changes them, so that the redrawing can compare the old ends with the
    // new.
    const CodePlace formerStart = m_selection.start(), formerEnd = m_selection.end();
    m_selection.dragTo(m_layout.placeAt(m_dragPoint - corner()));
    showDraggedSelection(formerStart, formerEnd);
}

// The further out the pointer, the faster.
void CodeText::scrollTowardsPointer()
{
    // Equal to the pointer while that is inside, which gives no movement. At 40 below the lower
    // edge, each call scrolls by 20.
    const QPointF nearest(std::clamp(m_dragPoint.x(), 0.0, width()), std::clamp(m_dragPoint.y(), 0.0, height()));
    const QPointF former = m_origin;
    scrollTo(m_origin + (m_dragPoint - nearest) / 2);
    if (m_origin != former)
        dragSelection();
}

void CodeText::wheelEvent(QWheelEvent *event)
{
    const qreal step = QGuiApplication::styleHints()->wheelScrollLines() * m_style.rowHeight;
    // A notch must not jump over rows of a low view.
    const qreal notch = std::min(step, std::max<qreal>(height() - m_style.rowHeight, m_style.rowHeight));
    // A touchpad gives pixels, which are used as they are. A wheel gives angles, 120 for a notch,
    // so 60 scrolls half a notch.
    QPointF turn = event->pixelDelta().isNull()
                       ? QPointF(event->angleDelta()) * notch / QWheelEvent::DefaultDeltasPerStep
                       : QPointF(event->pixelDelta());
    if (event->modifiers() & Qt::ShiftModifier && turn.x() == 0)
        turn = turn.transposed();

    // A finger that scrolls the list around this view also drifts a little to the side.
    const bool isSideways = std::abs(turn.x()) > std::abs(turn.y());
    // Without anything hidden in the direction of the turn, the event is left to the list around
    // the view.
    const QSizeF beyond = contentSize() - size();
    if ((isSideways ? beyond.width() : beyond.height()) <= 0)
        return event->ignore();
    scrollTo(m_origin - turn);
}

void CodeText::focusInEvent(QFocusEvent *event)
{
    TiledItem::focusInEvent(event);
    m_showsCaret = event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason;
    showSelection();
}

void CodeText::focusOutEvent(QFocusEvent *event)
{
    TiledItem::focusOutEvent(event);
    const bool comesBack = event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason;
    // Shrinks the selection to its caret, so that the keys later go on from the same place.
    if (!m_keepsSelection && !comesBack)
        m_selection.select(m_selection.caret(), m_selection.caret());
    m_showsCaret = false;
    showSelection();
}

void CodeText::pointAt(std::optional<QPointF> point)
{
    m_pointer = point;
    const qreal y = point ? point->y() - corner().y() : -1;
    // Without a point `y` is -1, and the comparison ends before it reads `point->x()`.
    const bool isInGutter = y >= 0 && y < m_layout.size().height() && point->x() < m_style.gutterWidth;
    const int row = isInGutter ? m_layout.rowAt(y) : -1;
    const int pointed = lookOf(row).labelTip.isEmpty() ? -1 : row;
    // The cell of the same row may have moved.
    if (std::exchange(m_pointedRow, pointed) >= 0 || pointed >= 0)
        emit pointedChanged();
}

QRectF CodeText::pointedCell() const
{
    if (!hasRow(m_pointedRow))
        return {};
    // Follows the scrolling: a row at 400 with a corner at -350 has its cell at 50.
    return {0, corner().y() + m_layout.top(m_pointedRow), qreal(m_style.labelRight), qreal(m_style.rowHeight)};
}
