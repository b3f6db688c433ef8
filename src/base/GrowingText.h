#pragma once

#include <QStringList>

#include <concepts>

/// A text that is added to while others hold copies of it. It is kept in pieces, so adding costs only what is added,
/// however long the text has grown. Everywhere else it serves as a QString.
class GrowingText
{
public:
    GrowingText() = default;
    template <std::convertible_to<QString> Text>
    GrowingText(const Text &text)
    {
        *this += text;
    }

    GrowingText &operator+=(const QString &text);

    /// Costs the whole length, unless the text came in one piece.
    operator QString() const { return m_pieces.size() == 1 ? m_pieces.first() : m_pieces.join(QString()); }
    /// For a walk through a long text that needs no memory for the whole of it.
    const QStringList &pieces() const { return m_pieces; }
    qsizetype size() const { return m_size; }
    bool isEmpty() const { return m_size == 0; }

    bool operator==(const GrowingText &other) const;
    template <std::convertible_to<QString> Text>
    bool operator==(const Text &text) const
    {
        return *this == GrowingText(text);
    }

private:
    QStringList m_pieces;
    qsizetype m_size = 0;
};
