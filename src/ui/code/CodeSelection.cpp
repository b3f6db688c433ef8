#include "ui/code/CodeSelection.h"

#include <QKeyEvent>

void CodeSelection::select(CodePlace anchor, CodePlace caret)
{
    m_anchor = anchor;
    m_caret = caret;
    m_unit = Unit::character;
    m_pressed = {anchor, anchor};
    m_column.reset();
}

void CodeSelection::pressAt(CodePlace place, Unit unit)
{
    select(place, place);
    m_unit = unit;
    m_pressed = unitAt(place);
    dragTo(place);
}

void CodeSelection::dragTo(CodePlace place)
{
    const auto [start, end] = unitAt(place);
    const bool isBackwards = start < m_pressed.first;
    m_anchor = isBackwards ? m_pressed.second : m_pressed.first;
    m_caret = isBackwards ? start : end;
    m_column.reset();
}

CodeSelection::Range CodeSelection::unitAt(CodePlace place) const
{
    switch (m_unit) {
    case Unit::character:
        break;
    case Unit::word:
        return {startOfWord(place), endOfWord(place)};
    case Unit::row:
        return {{place.row, 0}, m_layout.endOfRow(place.row)};
    }
    return {place, place};
}

bool CodeSelection::follow(const QKeyEvent &key, qreal pageHeight)
{
    if (key.modifiers() & (Qt::AltModifier | Qt::MetaModifier))
        return false;
    std::optional<CodePlace> goal = sidewaysGoal(key);
    std::optional<qreal> column;
    if (const std::optional<qreal> y = heightAfter(key, pageHeight)) {
        column = m_column.value_or(m_layout.caretAt(m_caret).x());
        goal = m_layout.placeAt({*column, *y});
        // The end of a line that wraps is the start of the next one.
        if (*y >= 0 && m_layout.caretAt(*goal).top() > *y)
            goal = before(*goal);
    }
    if (!goal)
        return false;
    select(key.modifiers() & Qt::ShiftModifier ? m_anchor : *goal, *goal);
    m_column = column;
    return true;
}

std::optional<CodePlace> CodeSelection::sidewaysGoal(const QKeyEvent &key) const
{
    const bool goesFar = key.modifiers() & Qt::ControlModifier;
    const bool collapses = !isEmpty() && !goesFar && !(key.modifiers() & Qt::ShiftModifier);
    switch (key.key()) {
    case Qt::Key_Left:
        return collapses ? start() : goesFar ? startOfWord(before(m_caret)) : before(m_caret);
    case Qt::Key_Right:
        return collapses ? end() : goesFar ? endOfWord(after(m_caret)) : after(m_caret);
    case Qt::Key_Home:
        return CodePlace{goesFar ? 0 : m_caret.row, 0};
    case Qt::Key_End:
        return m_layout.endOfRow(goesFar ? m_layout.rowCount() - 1 : m_caret.row);
    default:
        return std::nullopt;
    }
}

std::optional<qreal> CodeSelection::heightAfter(const QKeyEvent &key, qreal pageHeight) const
{
    const QRectF caret = m_layout.caretAt(m_caret);
    switch (key.key()) {
    case Qt::Key_Up:
        return caret.top() - 1;
    case Qt::Key_Down:
        return caret.bottom() + 1;
    case Qt::Key_PageUp:
        return caret.center().y() - pageHeight;
    case Qt::Key_PageDown:
        return caret.center().y() + pageHeight;
    default:
        return std::nullopt;
    }
}

CodePlace CodeSelection::before(CodePlace place) const
{
    if (place.offset == 0)
        return place.row == 0 ? place : m_layout.endOfRow(place.row - 1);
    return {place.row, m_layout.cellAt({place.row, place.offset - 1}).offset};
}

CodePlace CodeSelection::after(CodePlace place) const
{
    const Cell cell = m_layout.cellAt(place);
    if (cell.isEnd())
        return place.row + 1 == m_layout.rowCount() ? place : CodePlace{place.row + 1, 0};
    return {place.row, cell.offset + cell.length};
}

static bool belongsToWord(QChar unit)
{
    const bool isJoiner = unit == u'\u200c' || unit == u'\u200d';
    return unit.isLetterOrNumber() || unit.isMark() || unit.isSurrogate() || isJoiner || unit == u'_';
}

CodePlace CodeSelection::startOfWord(CodePlace place) const
{
    const QStringView text = m_layout.rowText(place.row);
    while (place.offset > 0 && belongsToWord(text[place.offset - 1]))
        --place.offset;
    return place;
}

CodePlace CodeSelection::endOfWord(CodePlace place) const
{
    const QStringView text = m_layout.rowText(place.row);
    while (place.offset < text.size() && belongsToWord(text[place.offset]))
        ++place.offset;
    return place;
}

void CodeSelection::splice(int first, int removed, int inserted)
{
    for (CodePlace *place : {&m_anchor, &m_caret, &m_pressed.first, &m_pressed.second}) {
        if (place->row >= first + removed)
            place->row += inserted - removed;
        else if (place->row >= first + inserted)
            *place = {first + inserted, 0};
        const int lastRow = m_layout.rowCount() - 1;
        *place = lastRow < 0 ? CodePlace{} : std::min(*place, m_layout.endOfRow(std::min(place->row, lastRow)));
    }
}
