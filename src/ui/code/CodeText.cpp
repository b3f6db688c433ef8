#include "ui/code/CodeText.h"

#include "ui/code/CodePainter.h"
#include "ui/controls/Desktop.h"

#include <QCursor>

#include <cmath>

using namespace std::chrono_literals;

// However narrow the view, a line holds a tab.
static constexpr qsizetype fewestColumns = 4;

CodeText::CodeText()
{
    setAcceptedMouseButtons(Qt::LeftButton);
    setAcceptHoverEvents(true);
    setActiveFocusOnTab(true);
    setCursor(Qt::IBeamCursor);
    setSource(nullptr);

    m_dragScroll.setInterval(16ms);
    connect(&m_dragScroll, &QTimer::timeout, this, &CodeText::scrollTowardsPointer);
    connect(&m_style, &CodeStyle::changed, this, &CodeText::layOut);
    connect(this, &CodeText::wrappedChanged, this, &CodeText::layOut);
    connect(this, &CodeText::markedRowChanged, this, &CodeText::showView);
}

void CodeText::setSource(CodeSource *source)
{
    if (!source)
        source = &m_plainRows;
    if (source == m_source)
        return;
    if (m_source)
        m_source->disconnect(this);
    m_source = source;
    connect(source, &CodeSource::replaced, this, &CodeText::readRows);
    connect(source, &CodeSource::spliced, this, &CodeText::spliceRows);
    connect(source, &CodeSource::lookChanged, this, &CodeText::showView);
    if (source != &m_plainRows)
        connect(source, &QObject::destroyed, this, [this] { setSource(nullptr); });
    readRows();
    emit sourceChanged();
}

void CodeText::componentComplete()
{
    TiledItem::componentComplete();
    layOut();
}

void CodeText::geometryChange(const QRectF &geometry, const QRectF &former)
{
    TiledItem::geometryChange(geometry, former);
    if (geometry.size() != former.size())
        layOut();
}

void CodeText::readRows()
{
    m_layout.read(*m_source);
    m_selection.select({}, {});
    finishLayout({});
    emit textChanged();
    emit selectionChanged();
}

void CodeText::spliceRows(int first, int removed, int inserted)
{
    const bool isAbove = m_origin.y() > 0 && m_layout.top(first + removed) < -corner().y();
    const qreal formerHeight = m_layout.size().height();
    m_layout.read(*m_source, first);
    m_selection.splice(first, removed, inserted);
    finishLayout(m_origin + QPointF(0, isAbove ? m_layout.size().height() - formerHeight : 0));
    emit textChanged();
    emit selectionChanged();
}

// The character at the top of the view stays there.
void CodeText::layOut()
{
    if (!isComponentComplete())
        return;
    CodeLayout::Grid grid{m_style.columnWidth(), m_style.rowHeight, m_style.lineHeight, m_style.buttonHeight};
    const qreal room = width() - m_style.gutterWidth - m_style.leftPadding - m_style.rightPadding;
    if (m_wrapped && width() > 0)
        grid.columnsPerLine = std::max(qsizetype(room / grid.columnWidth), fewestColumns);

    const bool isScrolled = m_origin.y() > 0 && hasRow(0);
    const CodePlace topmost = isScrolled ? m_layout.placeAt({0, -corner().y()}) : CodePlace{};
    const qreal formerTop = isScrolled ? m_layout.caretAt(topmost).top() : 0;
    m_layout.setGrid(grid);
    finishLayout(m_origin + QPointF(0, isScrolled ? m_layout.caretAt(topmost).top() - formerTop : 0));
}

void CodeText::finishLayout(QPointF origin)
{
    scrollTo(origin);
    // A copy, because whoever hears of the scrolling may ask for another.
    if (const std::function<void()> scroll = m_scrollAgain)
        scroll();
    showView();
    emit laidOut();
    setImplicitHeight(contentSize().height());
}

QSizeF CodeText::contentSize() const
{
    const QSizeF around(
        m_style.gutterWidth + m_style.leftPadding + m_style.rightPadding, m_style.topPadding + m_style.bottomPadding);
    const QSizeF size = m_layout.size() + around;
    return {m_wrapped ? width() : std::ceil(size.width()), size.height()};
}

// The source can have fewer rows than the layout, while others hear of its new text before this view.
CodeSource::RowLook CodeText::lookOf(int row) const
{
    return hasRow(row) && row < m_source->rowCount() ? m_source->look(row) : CodeSource::RowLook{};
}

QPointF CodeText::corner() const
{
    return QPointF(m_style.gutterWidth + m_style.leftPadding, m_style.topPadding) - m_origin;
}

void CodeText::scrollTo(QPointF origin)
{
    const QSizeF beyond = (contentSize() - size()).expandedTo({0, 0});
    // On whole pixels, or the letters would blur.
    origin = {std::round(std::clamp(origin.x(), 0.0, beyond.width())),
        std::round(std::clamp(origin.y(), 0.0, beyond.height()))};
    if (origin == m_origin)
        return;
    showScrolled(std::exchange(m_origin, origin) - origin);
    emit originChanged();
}

void CodeText::scrollUntilPainted(const std::function<void()> &scroll)
{
    m_scrollAgain = scroll;
    const QPointF former = m_origin;
    scroll();
    if (m_origin == former)
        repaint();
}

void CodeText::setOrigin(QPointF origin)
{
    scrollUntilPainted([this, origin] { scrollTo(origin); });
}

QPointF CodeText::rowOrigin() const
{
    if (!hasRow(0))
        return {};
    const int row = m_layout.rowAt(m_origin.y());
    return {m_origin.x(), row + (m_origin.y() - m_layout.top(row)) / m_layout.rowHeight(row)};
}

void CodeText::setRowOrigin(QPointF origin)
{
    scrollUntilPainted([this, origin] {
        const int row = std::min(int(origin.y()), m_layout.rowCount() - 1);
        if (hasRow(row))
            scrollTo({origin.x(), m_layout.top(row) + (origin.y() - row) * m_layout.rowHeight(row)});
    });
}

void CodeText::showRow(int row, Placement placement)
{
    scrollUntilPainted([this, row, placement] {
        if (!hasRow(row))
            return;
        const qreal top = m_layout.top(row), rowHeight = std::min(m_layout.rowHeight(row), height());
        const qreal above = placement == InCentre ? (height() - rowHeight) / 2 : 0;
        if (placement == InSight)
            bringIntoSight({m_origin.x(), top, 0, rowHeight});
        else
            scrollTo({m_origin.x(), top + m_style.topPadding - above});
    });
}

void CodeText::showPosition(int position)
{
    scrollUntilPainted([this, position] {
        if (!hasRow(0))
            return;
        const QRectF caret = m_layout.caretAt(m_layout.placeOf(position)), inView = caret.translated(corner());
        const bool isBeside = inView.left() < m_style.gutterWidth || inView.left() > width() - m_style.rightPadding;
        const bool isAboveOrBelow = inView.top() < 0 || inView.bottom() > height();
        const QPointF toCentre = inView.center() - QPointF(width(), height()) / 2;
        scrollTo(m_origin + QPointF(isBeside ? toCentre.x() : 0, isAboveOrBelow ? toCentre.y() : 0));
    });
}

// With the paddings around it, so that the first and the last row take the view to its ends.
void CodeText::bringIntoSight(const QRectF &inText)
{
    const qreal right = inText.right() + m_style.gutterWidth + m_style.leftPadding + m_style.rightPadding + 1;
    const qreal bottom = inText.bottom() + m_style.topPadding + m_style.bottomPadding;
    scrollTo({std::min(std::max(m_origin.x(), right - width()), inText.left()),
        std::min(std::max(m_origin.y(), bottom - height()), inText.top())});
}

void CodeText::select(int start, int end)
{
    if (!hasRow(0))
        return;
    m_selection.select(m_layout.placeOf(start), m_layout.placeOf(end));
    showSelection();
}

QString CodeText::selectedText() const
{
    return m_layout.text().mid(selectionStart(), selectionEnd() - selectionStart());
}

void CodeText::copy() const
{
    if (!m_selection.isEmpty())
        Desktop::copy(selectedText());
}

void CodeText::showSelection()
{
    repaint();
    emit selectionChanged();
}

// A drag moves an end of the selection by a line or two, so most of the picture stays.
void CodeText::showDraggedSelection(CodePlace formerStart, CodePlace formerEnd)
{
    for (const auto &[from, to] : {std::pair(formerStart, m_selection.start()), {formerEnd, m_selection.end()}}) {
        const QRectF upper = m_layout.caretAt(std::min(from, to)), lower = m_layout.caretAt(std::max(from, to));
        if (from != to)
            repaint(upper.top() + corner().y(), lower.bottom() + corner().y());
    }
    emit selectionChanged();
}

// After the rows have changed.
void CodeText::showView()
{
    placeButtons();
    repaint();
}

// Most of the picture only moves. The gutter and the round corners don't move with it.
void CodeText::showScrolled(QPointF distance)
{
    if (distance.x() != 0)
        return showView();
    const auto repaintCorners = [this] {
        repaint(0, m_style.radius);
        repaint(height() - m_style.radius, height());
    };
    repaintCorners();
    shift(distance.y());
    repaintCorners();
    placeButtons();
}

void CodeText::placeButtons()
{
    QList<ButtonRow> buttons;
    if (hasRow(0)) {
        for (int row = m_layout.rowAt(-corner().y()), last = m_layout.rowAt(height() - corner().y()); row <= last;
            ++row) {
            if (m_layout.isButton(row))
                buttons.append({row, m_layout.top(row) + m_style.topPadding});
        }
    }
    m_buttonRows.show(buttons);
    pointAt(m_pointer);
}

QColor CodeText::groundOf(const QRectF &area) const
{
    return CodePainter::touchesCorner(area, size(), m_style.radius) ? Qt::transparent : m_style.background;
}

void CodeText::paint(QPainter &painter, const QRectF &area) const
{
    m_scrollAgain = nullptr;
    const CodePainter::Scene scene{
        *m_source, m_layout, m_style, m_selection, size(), corner(), m_markedRow, m_showsCaret};
    CodePainter(painter, area, scene).paint();
}
