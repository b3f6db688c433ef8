#include "base/GrowingText.h"

// Only the last piece is ever copied, and the list of all of them stays short.
static constexpr qsizetype longestPiece = 16'384;

GrowingText &GrowingText::operator+=(const QString &text)
{
    if (text.isEmpty())
        return *this;
    if (!m_pieces.isEmpty() && m_pieces.last().size() + text.size() <= longestPiece)
        m_pieces.last() += text;
    else
        m_pieces.append(text);
    m_size += text.size();
    return *this;
}

bool GrowingText::operator==(const GrowingText &other) const
{
    // The same text can have come in other pieces.
    return m_size == other.m_size && (m_pieces == other.m_pieces || QString(*this) == QString(other));
}
