#include "ui/transcript/ReadingPosition.h"

#include "workspace/transcript/Transcript.h"

#include <QQuickWindow>
#include <QScopedValueRollback>

using namespace std::chrono_literals;

static constexpr double farFromEnd = 70;
static constexpr double closeToEnd = 8;
static constexpr double roomAroundFocus = 16;

ReadingPosition::ReadingPosition()
{
    m_scrolling.setSingleShot(true);
    m_scrolling.setInterval(150ms);
    connect(&m_scrolling, &QTimer::timeout, this, &QQuickItem::polish);
    m_jump.setEndValue(0.0);
    m_jump.setEasingCurve(QEasingCurve::OutCubic);
    connect(&m_jump, &QVariantAnimation::valueChanged, this, [this](const QVariant &offset) {
        if (m_anchor && m_jump.state() == QAbstractAnimation::Running)
            m_anchor->offset = offset.toDouble();
        polish();
    });
    connect(&m_jump, &QVariantAnimation::finished, this, &QQuickItem::polish);
}

void ReadingPosition::componentComplete()
{
    QQuickItem::componentComplete();
    // The list's class is private to Qt.
    for (const char *signal : {SIGNAL(contentYChanged()), SIGNAL(contentHeightChanged()), SIGNAL(heightChanged())})
        connect(list(), signal, this, SLOT(settleSoon()));

    const QAbstractItemModel *model = m_rows->model();
    connect(model, &QAbstractItemModel::modelReset, this, &ReadingPosition::beginChat);
    connect(model, &QAbstractItemModel::rowsInserted, this,
        [this](const QModelIndex &, int first, int last) { estimate(first, last); });
    connect(model, &QAbstractItemModel::rowsRemoved, this,
        [this](const QModelIndex &, int first, int last) { m_heights.remove(first, last - first + 1); });
    connect(m_rows, &ChatRows::turnBegan, this, &ReadingPosition::jumpToLatest);

    const auto watchFocus = [this](QQuickWindow *window) {
        if (window)
            connect(window, &QQuickWindow::activeFocusItemChanged, this, &ReadingPosition::revealFocus);
    };
    watchFocus(window());
    connect(this, &QQuickItem::windowChanged, this, watchFocus);

    beginChat();
    if (m_transcript) {
        connect(m_transcript, &Transcript::revealed, this, &ReadingPosition::revealSearchTarget);
        revealSearchTarget();
    }
}

void ReadingPosition::beginChat()
{
    m_heights.clear();
    estimate(0, int(m_rows->all().size()) - 1);
    jumpToLatest();
}

void ReadingPosition::estimate(int first, int last)
{
    QList<float> heights;
    for (int row = first; row <= last; ++row)
        heights.append(float(12 + 24 * m_rows->all()[row].estimatedLines()));
    m_heights.insert(first, heights);
}

void ReadingPosition::setHeld(bool isHeld)
{
    m_isHeld = isHeld;
    polish();
}

void ReadingPosition::setOpeningRow(int row)
{
    m_openingRow = row;
    if (row >= 0)
        m_rowToKeep = row;
    polish();
}

void ReadingPosition::scrollBy(double distance)
{
    m_placement.moveBy(distance);
    noteScroll();
}

// Each move of the bar can cost a screenful of rows, and a mouse reports many in one frame.
void ReadingPosition::scrollTo(double shareAbove)
{
    m_wantedShare = shareAbove;
    polish();
}

void ReadingPosition::showShare(double shareAbove)
{
    if (shareAbove >= 1) {
        m_placement.showEnd();
    } else if (shareAbove <= 0) {
        m_placement.place(0, m_placement.topMargin());
    } else {
        showAtTop(m_heights.at(shareAbove * totalHeight() - m_placement.topMargin()));
    }
    noteScroll();
}

void ReadingPosition::showAtTop(const RowHeights::Place &place)
{
    if (!m_placement.item(place.row))
        m_placement.place(place.row, 0);
    if (const QQuickItem *item = m_placement.item(place.row))
        m_placement.place(place.row, -place.share * item->height());
}

void ReadingPosition::noteScroll()
{
    dropAnchor();
    judgeDistance();
    // Who has scrolled all the way down wants what comes next, however much that is.
    m_distance > 0 ? m_scrolling.start() : m_scrolling.stop();
}

void ReadingPosition::jumpToLatest()
{
    dropAnchor();
    m_wantedShare.reset();
    m_scrolling.stop();
    m_trackingBottom = m_isBehind = true;
    polish();
}

double ReadingPosition::yAtShare(double share) const
{
    return share * (m_placement.height() + m_headerHeight) - m_headerHeight;
}

std::optional<double> ReadingPosition::topOfContent(int row) const
{
    const std::optional<double> top = m_placement.top(row);
    return top ? std::optional(*top + m_placement.item(row)->property("gap").toDouble()) : std::nullopt;
}

void ReadingPosition::jumpToPrompt(const QUuid &line, int milliseconds)
{
    const int row = m_rows->rowOf(line);
    const double height = m_placement.height();
    const double share = std::min((m_headerHeight + 26) / std::max(height, 1.0), 0.4);
    // Of a long way only the last stretch is shown, because the rows between would all have to be built.
    const double lastStretch = row < m_placement.rowAt(0) ? -height / 2 : height / 2;
    const std::optional<double> top = topOfContent(row);
    const double offset = top ? *top - yAtShare(share) : lastStretch;
    setAnchor({line, share, milliseconds > 0 ? offset : 0});
    if (milliseconds > 0) {
        m_jump.setStartValue(offset);
        m_jump.setDuration(milliseconds);
        m_jump.start();
    }
}

void ReadingPosition::revealSearchTarget()
{
    if (m_rows->rowOf(m_transcript->searchTarget()) >= 0)
        setAnchor({m_transcript->searchTarget(), 0.15});
}

void ReadingPosition::revealFocus()
{
    const QQuickItem *item = window() ? window()->activeFocusItem() : nullptr;
    if (!item || !item->property("visualFocus").toBool() || !list() || !list()->isAncestorOf(item))
        return;
    const QRectF place = item->mapRectToItem(list(), item->boundingRect());
    const double above = place.top() - roomAroundFocus;
    const double below = place.bottom() + roomAroundFocus - m_placement.height();
    if (above < 0 || below > 0)
        scrollBy(above < 0 ? above : below);
}

void ReadingPosition::setAnchor(const Anchor &anchor)
{
    m_jump.stop();
    m_anchor = anchor;
    m_trackingBottom = false;
    polish();
}

void ReadingPosition::dropAnchor()
{
    m_anchor.reset();
    m_jump.stop();
}

void ReadingPosition::holdAnchor()
{
    const int row = m_rows->rowOf(m_anchor->line);
    if (row >= 0 && !m_placement.item(row))
        m_placement.place(row, 0);
    if (const std::optional<double> top = topOfContent(row))
        m_placement.moveBy(*top - yAtShare(m_anchor->share) - m_anchor->offset);
    // Rows that were built just now can still change their heights in this frame.
    if (m_jump.state() == QAbstractAnimation::Stopped)
        connect(window(), &QQuickWindow::afterAnimating, this, &ReadingPosition::dropAnchor,
            Qt::ConnectionType(Qt::SingleShotConnection | Qt::UniqueConnection));
}

// A list that is laid out announces changes even when there are none.
void ReadingPosition::settleSoon()
{
    if (!m_isSettling)
        polish();
}

void ReadingPosition::updatePolish()
{
    if (!list() || m_placement.height() <= 0)
        return;
    const QScopedValueRollback settling(m_isSettling, true);
    m_placement.layOut();
    const bool wrapsAnew = std::exchange(m_width, list()->width()) != list()->width();
    if (const std::optional<double> share = std::exchange(m_wantedShare, std::nullopt))
        showShare(*share);
    else if (m_anchor)
        holdAnchor();
    else if (wrapsAnew && !m_trackingBottom)
        showAtTop(m_top);
    else
        m_placement.moveBy(0);

    const int rowToKeep = std::exchange(m_rowToKeep, m_openingRow);
    m_isBehind |= m_placement.distanceToEnd() != m_distance;
    if (!m_isHeld && !m_scrolling.isActive() && std::exchange(m_isBehind, false) && m_trackingBottom)
        followEnd(rowToKeep);
    judgeDistance();
    m_placement.sortItems();
    measure();
}

void ReadingPosition::followEnd(int rowToKeep)
{
    const std::optional<double> before = m_placement.top(rowToKeep);
    m_placement.showEnd();
    const std::optional<double> after = m_placement.top(rowToKeep);
    if (before && (!after || *after < 0))
        m_placement.place(rowToKeep, std::min(*before, 0.0));
}

void ReadingPosition::judgeDistance()
{
    const double former = std::exchange(m_distance, m_placement.distanceToEnd());
    m_away = m_distance > farFromEnd;
    if (m_distance <= closeToEnd && m_distance < former)
        m_trackingBottom = true;
    else if (m_away)
        m_trackingBottom = false;
}

double ReadingPosition::totalHeight() const
{
    return m_placement.topMargin() + m_heights.total() + m_placement.bottomMargin();
}

void ReadingPosition::measure()
{
    const double height = m_placement.height();
    const int first = m_placement.rowAt(0), last = m_placement.rowAt(height);
    const std::optional<double> top = m_placement.top(first);
    if (!top) {
        m_shareInSight = 1;
        return;
    }
    for (int row = first; row <= last && m_placement.item(row); ++row)
        m_heights.measure(row, m_placement.item(row)->height());
    m_top = {first, -*top / std::max(m_placement.item(first)->height(), 1.0)};

    const double total = totalHeight();
    m_shareInSight = std::min(height / total, 1.0);
    m_shareAbove = (m_placement.topMargin() + m_heights.offsetOf(first) - *top) / total;

    if (!m_transcript)
        return;
    const double threshold = 0.15 * height;
    const int reached = m_placement.rowAt(threshold);
    m_activePrompt = m_transcript->rows()->promptAt(topOfContent(reached) > threshold ? reached - 1 : reached);
}
