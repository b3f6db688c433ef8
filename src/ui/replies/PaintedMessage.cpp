/*
 * Shows a message and lets mouse and keyboard select, copy and follow links in it. A change of a
 * property runs typeset, which makes a new page with the help of the old one and repaints from
 * their first difference. Mouse, keys and focus change the selection through select, as one range
 * of indexes into the text of the page. A drag extends it from m_anchor in steps of m_unit, both
 * of which beginSelection sets at the press.
 */
#include "ui/replies/PaintedMessage.h"

#include "ui/controls/Desktop.h"

#include <QClipboard>
#include <QCursor>
#include <QGuiApplication>
#include <QPainter>
#include <QStyleHints>
#include <QTextBoundaryFinder>

PaintedMessage::PaintedMessage()
{
    setAcceptedMouseButtons(Qt::LeftButton);
    setCursor(Qt::IBeamCursor);
    connect(this, &PaintedMessage::changed, this, &PaintedMessage::typeset);
}

void PaintedMessage::componentComplete()
{
    TiledItem::componentComplete();
    typeset();
}

void PaintedMessage::typeset()
{
    // While QML creates the item its properties arrive one by one, so the layout waits for
    // componentComplete. Without room the former page stays.
    if (!isComponentComplete() || m_room <= 0)
        return;
    Typesetter typesetter({m_font, m_color, m_quoteColor, m_linkColor}, m_room, m_page);
    const ReplyPiece piece = m_content.value<ReplyPiece>();
    const TextPage page = m_content.typeId() == QMetaType::QString ? std::move(typesetter).plain(m_content.toString())
                          : piece.table                            ? std::move(typesetter).table(*piece.table)
                                                                   : std::move(typesetter).prose(piece.lines);
    // A selection outlasts what is added after it.
    if (!page.text.startsWith(QStringView(m_page.text).left(m_selection.end)))
        select({});
    // Compares with the old page, so it has to come before the assignment.
    repaint(page.topOfDifference(m_page) - 4);
    m_page = page;

    setAcceptHoverEvents(!page.links.isEmpty());
    // Tab passes over a message without links. While the item has the focus, this setting is left
    // as it is.
    if (!hasActiveFocus())
        setActiveFocusOnTab(!page.links.isEmpty());
    setImplicitSize(page.size.width(), page.size.height());
    emit textChanged();
}

void PaintedMessage::paint(QPainter &painter, const QRectF &area) const
{
    painter.setPen(Qt::NoPen);
    painter.setBrush(m_ruleColor);
    for (const QRectF &rule : m_page.rules) {
        // A divider is 1 high and keeps square corners. The bar of a quote is 3 wide and gets a
        // radius of 1.5.
        const double radius = rule.height() > 1 ? rule.width() / 2 : 0;
        if (rule.intersects(area))
            painter.drawRoundedRect(rule, radius, radius);
    }

    QTextCharFormat selected;
    selected.setBackground(m_selectionColor);
    for (const auto &[paragraph, position, start] : m_page.paragraphs) {
        if (position.y() > area.bottom() + 4 || position.y() + paragraph->height() < area.top() - 4)
            continue;
        const qsizetype length = paragraph->form().content.text.size();
        // Cuts the selection to this paragraph. Of a selection from 5 to 20, a paragraph that
        // starts at 10 with 6 units gets 0 to 6, and one that starts at 30 gets 0 to 0, which
        // paints none.
        const int from = int(std::clamp<qsizetype>(m_selection.start - start, 0, length));
        const int to = int(std::clamp<qsizetype>(m_selection.end - start, 0, length));
        paragraph->paint(painter, position, area, {from, to - from, selected});
    }
}

void PaintedMessage::select(const Range &range)
{
    // Empty and reversed ranges all become 0 to 0, so a comparison with Range() tells whether
    // anything is selected.
    const Range selection = range.start < range.end ? range : Range();
    if (std::exchange(m_selection, selection) == selection)
        return;
    repaint();
    emit selectionChanged();
}

void PaintedMessage::copy() const
{
    Desktop::copy(selectedText());
}

PaintedMessage::Range PaintedMessage::unitNear(const QPointF &point) const
{
    const QString &text = m_page.text;
    const qsizetype index = m_page.indexNear(point);
    // An empty range, so a plain click clears the selection and still leaves an anchor for a drag.
    if (m_unit == Unit::character)
        return {index, index};
    const qsizetype nextBreak = text.indexOf(u'\n', index);
    const Range line{QStringView(text).first(index).lastIndexOf(u'\n') + 1, nextBreak < 0 ? text.size() : nextBreak};
    if (m_unit == Unit::line || line.start == line.end)
        return line;
    QTextBoundaryFinder words(QTextBoundaryFinder::Word, text.sliced(line.start, line.end - line.start));
    // At the end of a line it steps back by one, or there would be no next boundary. The end is
    // asked for first, because the finder then stands there and the boundary before it is the
    // start of the same word.
    words.setPosition(std::min(index, line.end - 1) - line.start);
    const qsizetype end = words.toNextBoundary();
    return {line.start + words.toPreviousBoundary(), line.start + end};
}

void PaintedMessage::beginSelection(Unit unit, const QPointF &point)
{
    m_unit = unit;
    m_anchor = unitNear(point);
    select(m_anchor);
}

static bool areApart(const QPointF &one, const QPointF &other)
{
    return (one - other).manhattanLength() >= 4;
}

void PaintedMessage::mousePressEvent(QMouseEvent *event)
{
    // Has to be decided before m_pressed is replaced, since it compares with the press before this
    // one.
    const bool isThirdClick = m_sinceDoubleClick.isValid() && !areApart(m_pressed, event->position()) &&
                              !m_sinceDoubleClick.hasExpired(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    selects(*event);
    m_pressed = event->position();
    // Shift extends from the anchor of the earlier selection, but only if the item already had the
    // focus. So this is read before the focus is forced.
    m_isDragged = hasActiveFocus() && event->modifiers() == Qt::ShiftModifier;
    forceActiveFocus(Qt::MouseFocusReason);
    if (m_isDragged)
        mouseMoveEvent(event);
    else
        beginSelection(isThirdClick ? Unit::line : Unit::character, m_pressed);
}

void PaintedMessage::mouseDoubleClickEvent(QMouseEvent *event)
{
    m_sinceDoubleClick.start();
    beginSelection(Unit::word, event->position());
}

void PaintedMessage::mouseMoveEvent(QMouseEvent *event)
{
    if (!selects(*event))
        return;
    // Stays true once the pointer has gone 4 pixels, also when it returns to where it was pressed.
    // Less than that is still a click.
    m_isDragged |= areApart(m_pressed, event->position());
    // In coordinates of the window, so that followPointer can map it again after the text has
    // scrolled under a resting pointer.
    m_pointer = event->scenePosition();
    if (!m_isDragged)
        return;
    followPointer();
    emit dragged();
}

void PaintedMessage::followPointer()
{
    const Range reached = unitNear(mapFromScene(m_pointer));
    // The unit at the anchor stays selected whole in both directions: from a word at 10 to 15 back
    // to one at 4 to 8 gives 4 to 15.
    select({std::min(m_anchor.start, reached.start), std::max(m_anchor.end, reached.end)});
}

void PaintedMessage::mouseReleaseEvent(QMouseEvent *event)
{
    QClipboard *clipboard = QGuiApplication::clipboard();
    const QUrl link = m_page.linkUnder(event->position());
    if (m_selection != Range() && clipboard->supportsSelection())
        clipboard->setText(selectedText(), QClipboard::Selection);
    // Neither the end of a drag nor a double or triple click opens a link.
    if (!m_isDragged && m_unit == Unit::character && !link.isEmpty())
        emit linkActivated(link);
}

void PaintedMessage::mouseUngrabEvent()
{
    // Cleared here and not at the release, so a drag also ends when the grab is lost in another
    // way.
    m_isDragged = false;
    emit dragged();
}

// Encoded, so that a host with letters that look like others' gives itself away.
void PaintedMessage::pointAt(const QUrl &link)
{
    setCursor(link.isEmpty() ? Qt::IBeamCursor : Qt::PointingHandCursor);
    const QString address = link.toString(QUrl::FullyEncoded).left(500);
    if (std::exchange(m_pointedAddress, address) != address)
        emit pointedAddressChanged();
}

void PaintedMessage::hoverMoveEvent(QHoverEvent *event)
{
    pointAt(m_page.linkUnder(event->position()));
    event->ignore();
}

void PaintedMessage::hoverLeaveEvent(QHoverEvent *event)
{
    pointAt({});
    TiledItem::hoverLeaveEvent(event);
}

// The keyboard goes from link to link by selecting them. -1 when the selection is no link.
qsizetype PaintedMessage::selectedLink() const
{
    for (qsizetype index = 0; index < m_page.links.size(); ++index) {
        if (m_selection == Range{m_page.links[index].start, m_page.links[index].end})
            return index;
    }
    return -1;
}

bool PaintedMessage::selectLink(qsizetype index)
{
    // Beyond either end nothing changes, and keyPressEvent leaves Tab unaccepted, so that the
    // focus can move on. With no link selected, Tab goes from -1 to 0, but Shift+Tab to -2 and
    // thus out.
    const bool exists = index >= 0 && index < m_page.links.size();
    if (exists)
        select({m_page.links.at(index).start, m_page.links.at(index).end});
    return exists;
}

void PaintedMessage::keyPressEvent(QKeyEvent *event)
{
    const int key = event->key();
    if (event->matches(QKeySequence::Copy) && m_selection != Range())
        copy();
    else if (event->matches(QKeySequence::SelectAll))
        selectAll();
    else if (key == Qt::Key_Tab || key == Qt::Key_Backtab)
        event->setAccepted(selectLink(selectedLink() + (event->modifiers() & Qt::ShiftModifier ? -1 : 1)));
    else if ((key == Qt::Key_Return || key == Qt::Key_Enter) && !event->modifiers() && selectedLink() >= 0)
        emit linkActivated(m_page.links.at(selectedLink()).target);
    else
        event->ignore();
}

void PaintedMessage::focusInEvent(QFocusEvent *event)
{
    TiledItem::focusInEvent(event);
    // Tab enters at the first link and Shift+Tab at the last. Without links the index is 0 or -1,
    // and selectLink refuses both.
    if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason)
        selectLink(event->reason() == Qt::TabFocusReason ? 0 : m_page.links.size() - 1);
}

void PaintedMessage::focusOutEvent(QFocusEvent *event)
{
    TiledItem::focusOutEvent(event);
    // A menu or another window takes the focus only for a while, so the selection survives it.
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason)
        select({});
}
