#pragma once

#include <QList>

/// How high each row of a list is: as it was last seen, else as it was estimated.
///
/// A ListView takes all rows to be like those in sight. Where one is a line and the next a page, its own scroll bar
/// jumps about and changes its size.
class RowHeights
{
public:
    void insert(int first, const QList<float> &estimates);
    void remove(int first, int count) { m_heights.remove(first, count); }
    void clear() { m_heights.clear(); }
    void measure(int row, double height) { m_heights[row] = float(height); }

    double total() const { return offsetOf(int(m_heights.size())); }
    double offsetOf(int row) const;

    struct Place
    {
        int row = 0;
        /// How much of the row lies above, from 0 to 1.
        double share = 0;
    };
    Place at(double offset) const;

private:
    QList<float> m_heights;
};
