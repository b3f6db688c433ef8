/*
 * Converts between rows and offsets by summing heights from the first row on.
 */
#include "ui/transcript/RowHeights.h"

#include <numeric>

void RowHeights::insert(int first, const QList<float> &estimates)
{
    m_heights.insert(first, estimates.size(), 0);
    std::ranges::copy(estimates, m_heights.begin() + first);
}

double RowHeights::offsetOf(int row) const
{
    return std::accumulate(m_heights.begin(), m_heights.begin() + row, 0.0);
}

// Heights 10 and 30 put offset 25 at row 1, share 0.5. An offset past the end gives the last row
// with share 1, and an empty list row -1.
RowHeights::Place RowHeights::at(double offset) const
{
    for (int row = 0; row < m_heights.size(); ++row) {
        if (offset < m_heights[row] && m_heights[row] > 0)
            return {row, offset / m_heights[row]};
        offset -= m_heights[row];
    }
    return {int(m_heights.size()) - 1, 1};
}
