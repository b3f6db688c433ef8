#pragma once

#include <QList>
#include <QString>

#include <optional>

/// A stretch of prose or one fenced block of code.
struct ReplyBlock
{
    struct Snippet
    {
        /// The backticks or tildes of the opening line.
        QString fence;
        /// The rest of that line, usually a language.
        QString info;
        QString body;

        bool operator==(const Snippet &) const = default;

        QString title() const;
        /// The text, followed by this block in its fences on lines of its own.
        QString appendedTo(const QString &text) const;
    };

    /// Trimmed. Empty only for code.
    QString prose = {};
    std::optional<Snippet> code = {};

    bool operator==(const ReplyBlock &) const = default;

    /// A block that is not closed yet holds the rest of the text.
    static QList<ReplyBlock> parse(const QString &text);
    /// Code that is read as prose, such as that in a list, would lose the signs of `__init__` and `a*b*c`.
    static QString withCodeEscaped(const QString &text);
};
