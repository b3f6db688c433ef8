#pragma once

#include "ui/code/CodeLayout.h"

#include <optional>

class QKeyEvent;

/// What is selected in a code view, and how the mouse and the keys change it.
class CodeSelection
{
public:
    /// What one, two and three clicks select.
    enum class Unit { character, word, row };

    explicit CodeSelection(const CodeLayout &layout) : m_layout(layout) {}

    /// The end that moves.
    CodePlace caret() const { return m_caret; }
    CodePlace start() const { return std::min(m_anchor, m_caret); }
    CodePlace end() const { return std::max(m_anchor, m_caret); }
    bool isEmpty() const { return m_anchor == m_caret; }

    void select(CodePlace anchor, CodePlace caret);
    void pressAt(CodePlace place, Unit unit);
    /// Extends by the unit of the press.
    void dragTo(CodePlace place);
    /// Moves the caret, or with Shift extends the selection. False for a key that moves nothing.
    bool follow(const QKeyEvent &key, qreal pageHeight);
    /// Keeps the selection on its text after the layout has spliced rows.
    void splice(int first, int removed, int inserted);

private:
    using Range = std::pair<CodePlace, CodePlace>;

    Range unitAt(CodePlace place) const;
    std::optional<CodePlace> sidewaysGoal(const QKeyEvent &key) const;
    std::optional<qreal> heightAfter(const QKeyEvent &key, qreal pageHeight) const;
    CodePlace before(CodePlace place) const;
    CodePlace after(CodePlace place) const;
    CodePlace startOfWord(CodePlace place) const;
    CodePlace endOfWord(CodePlace place) const;

    const CodeLayout &m_layout;
    CodePlace m_anchor, m_caret;
    Unit m_unit = Unit::character;
    Range m_pressed;
    /// Where the caret was before it began to go up or down, so that a short line doesn't lose its column.
    std::optional<qreal> m_column;
};
