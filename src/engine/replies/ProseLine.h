#pragma once

#include <QString>

/// What one line of prose is. No line depends on another.
struct ProseLine
{
    enum class Kind { gap, heading, rule, listItem, quote, paragraph };

    Kind kind = Kind::gap;
    /// The inline Markdown after the signs that make the kind.
    QString text = {};
    /// Of a list item: a bullet, or its number as written.
    QString marker = {};
    /// Of a list item: the blanks before it.
    int indent = 0;

    bool operator==(const ProseLine &) const = default;

    static ProseLine of(const QString &line);
};
