/*
 * Finds the index or the link at a point of a page, and the height from which two pages differ. A
 * point first leads to a paragraph and is moved into its coordinates; the index that comes back is
 * then counted from the paragraph's start in the whole text.
 */
#include "ui/replies/TextPage.h"

const TextPage::Placed &TextPage::paragraphNear(const QPointF &point) const
{
    // Needs at least one paragraph. A row that begins more than 2 below the point ends the search;
    // within a row the last cell that begins at most 4 to the right of it wins. With cells at 0,
    // 100 and 200, x = 97 gives the second.
    const Placed *near = &paragraphs.first();
    for (const Placed &placed : paragraphs) {
        const bool beginsRow = placed.position.y() > near->position.y();
        if (beginsRow && placed.position.y() > point.y() + 2)
            break;
        if (beginsRow || placed.position.x() <= point.x() + 4)
            near = &placed;
    }
    return *near;
}

qsizetype TextPage::indexNear(const QPointF &point) const
{
    if (paragraphs.isEmpty() || point.y() < 0)
        return 0;
    if (point.y() > size.height())
        return text.size();
    const Placed &near = paragraphNear(point);
    return near.start + near.paragraph->indexNear(point - near.position);
}

QUrl TextPage::linkUnder(const QPointF &point) const
{
    if (links.isEmpty())
        return {};
    const Placed &near = paragraphNear(point);
    const int index = near.paragraph->indexUnder(point - near.position);
    for (const Link &link : links) {
        if (index >= 0 && link.start <= near.start + index && near.start + index < link.end)
            return link.target;
    }
    return {};
}

double TextPage::topOfDifference(const TextPage &other) const
{
    // Stays infinite when no difference is found.
    double top = qInf();
    for (qsizetype index = 0; index < std::max(paragraphs.size(), other.paragraphs.size()); ++index) {
        // Past the end of the shorter list the value is an empty Placed, so a paragraph that only
        // one page has counts from its own top. Equality compares pointers, which makes reused
        // paragraphs quick to pass.
        const Placed ours = paragraphs.value(index), theirs = other.paragraphs.value(index);
        if (ours == theirs)
            continue;
        if (ours.paragraph && theirs.paragraph && ours.position == theirs.position) {
            top = std::min(top, ours.position.y() + ours.paragraph->topOfDifference(*theirs.paragraph));
            continue;
        }
        for (const Placed &placed : {ours, theirs})
            top = placed.paragraph ? std::min(top, placed.position.y()) : top;
    }
    const auto [ourRule, theirRule] = std::ranges::mismatch(rules, other.rules);
    if (ourRule != rules.end())
        top = std::min(top, ourRule->top());
    if (theirRule != other.rules.end())
        top = std::min(top, theirRule->top());
    return top;
}
