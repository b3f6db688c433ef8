#include "ui/transcript/ListPlacement.h"

#include <cmath>

int ListPlacement::count() const
{
    return m_list->property("count").toInt();
}

void ListPlacement::layOut()
{
    QMetaObject::invokeMethod(m_list, "forceLayout");
}

QQuickItem *ListPlacement::item(int row) const
{
    QQuickItem *item = nullptr;
    if (row >= 0)
        QMetaObject::invokeMethod(m_list, "itemAtIndex", Q_RETURN_ARG(QQuickItem *, item), Q_ARG(int, row));
    return item;
}

std::optional<double> ListPlacement::top(int row) const
{
    const QQuickItem *built = item(row);
    return built ? std::optional(built->y() - number("contentY")) : std::nullopt;
}

int ListPlacement::builtRowAt(double y) const
{
    int row = -1;
    const double contentY = number("contentY") + y;
    QMetaObject::invokeMethod(m_list, "indexAt", Q_RETURN_ARG(int, row), Q_ARG(qreal, 0), Q_ARG(qreal, contentY));
    return row;
}

int ListPlacement::rowAt(double y) const
{
    if (const int row = builtRowAt(y); row >= 0)
        return row;
    const std::optional<double> first = top(0);
    return first && y < *first ? 0 : count() - 1;
}

double ListPlacement::distanceToEnd() const
{
    const int last = count() - 1;
    if (last < 0)
        return 0;
    const std::optional<double> y = top(last);
    return y ? *y + item(last)->height() + bottomMargin() - height() : INFINITY;
}

// On whole pixels, or text and lines would be blurred.
void ListPlacement::shift(double distance)
{
    if (std::abs(distance) >= 0.5)
        m_list->setProperty("contentY", std::round(number("contentY") + distance));
}

// A list that is moved beyond an end goes back by itself, but builds the rows that then come into sight only with its
// next move.
void ListPlacement::buildMissingRows()
{
    const bool lacksAbove = builtRowAt(0) < 0 && !item(0);
    const bool lacksBelow = builtRowAt(height() - 1) < 0 && !item(count() - 1);
    if (count() == 0 || !(lacksAbove || lacksBelow))
        return;
    const double inward = lacksAbove ? -1 : 1;
    shift(inward);
    shift(-inward);
}

void ListPlacement::moveBy(double distance)
{
    shift(distance);
    buildMissingRows();
    shift(std::min(distanceToEnd(), 0.0));
    // The top comes last: a list that is shorter than the view stands there.
    if (const std::optional<double> first = top(0))
        shift(std::max(*first - topMargin(), 0.0));
}

void ListPlacement::build(int row, bool atEnd)
{
    // ListView.End and ListView.Beginning
    const int mode = atEnd ? 2 : 0;
    if (!item(row))
        QMetaObject::invokeMethod(m_list, "positionViewAtIndex", Q_ARG(int, row), Q_ARG(int, mode));
}

void ListPlacement::place(int row, double y)
{
    build(row, false);
    if (const std::optional<double> now = top(row))
        moveBy(*now - y);
}

void ListPlacement::showEnd()
{
    build(count() - 1, true);
    if (const double distance = distanceToEnd(); std::isfinite(distance))
        moveBy(distance);
}

void ListPlacement::sortItems()
{
    int row = rowAt(0);
    while (item(row - 1))
        --row;
    for (; item(row) && item(row + 1); ++row) {
        QQuickItem *above = item(row), *below = item(row + 1);
        const QList<QQuickItem *> siblings = above->parentItem()->childItems();
        if (siblings.indexOf(below) < siblings.indexOf(above))
            below->stackAfter(above);
    }
}
