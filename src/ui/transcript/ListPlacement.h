#pragma once

#include <QPointer>
#include <QQuickItem>

#include <optional>

/// Reads and sets where the rows of a ListView stand.
///
/// The list only guesses how high the rows are that it has not built, so nothing here uses its `contentHeight`. Every y
/// counts from the top of what is in sight.
class ListPlacement
{
public:
    explicit ListPlacement(QQuickItem *list = nullptr) : m_list(list) {}

    QQuickItem *list() const { return m_list; }
    int count() const;
    double height() const { return m_list->height(); }
    double topMargin() const { return number("topMargin"); }
    double bottomMargin() const { return number("bottomMargin"); }

    /// Applies what has changed in the model and in the heights of rows.
    void layOut();
    /// Null for a row that is not built.
    QQuickItem *item(int row) const;
    std::optional<double> top(int row) const;
    /// The first or the last row for a y beyond them.
    int rowAt(double y) const;
    /// How far the end lies below the lower edge. Infinite while the last row is not built.
    double distanceToEnd() const;

    /// These stop at both ends.
    void moveBy(double distance);
    void place(int row, double y);
    void showEnd();

    /// Tab and screen readers go by the order of the items, which is the order in which they were built.
    void sortItems();

private:
    double number(const char *property) const { return m_list->property(property).toDouble(); }
    /// -1 where there is none.
    int builtRowAt(double y) const;
    void shift(double distance);
    void buildMissingRows();
    void build(int row, bool atEnd);

    QPointer<QQuickItem> m_list;
};
