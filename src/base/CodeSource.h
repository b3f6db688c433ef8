#pragma once

#include "base/RowedText.h"

#include <QObject>

#include <optional>

/// The rows that a code view shows. The view measures every row's text, and asks for the rest only while a row is in
/// sight.
class CodeSource : public QObject
{
    Q_OBJECT

public:
    /// A colour by its role. The view knows what it looks like.
    enum class Ink {
        foreground,
        subtle,
        actionText,
        added,
        removed,
        // The tokens of source code.
        keyword,
        type,
        string,
        comment,
        number,
        function,
        property,
        tag,
    };
    Q_ENUM(Ink)

    /// A part of a text, in UTF-16 units.
    struct Span
    {
        qsizetype start = 0;
        qsizetype end = 0;

        bool operator==(const Span &) const = default;
    };

    /// A coloured part of a row, counted from the row's start.
    struct Run
    {
        Span span;
        Ink ink = Ink::foreground;

        bool operator==(const Run &) const = default;
    };

    struct RowLook
    {
        /// Of the text outside the runs.
        Ink ink = Ink::foreground;
        /// Lies faintly behind the whole row.
        std::optional<Ink> tint;
        QString label;
        Ink labelInk = Ink::subtle;
        /// The tooltip of the gutter cell, which is a button if `labelIsButton`.
        QString labelTip;
        bool labelIsButton = false;
    };

    const RowedText &content() const { return m_content; }
    /// A selection is a span of it.
    QString text() const { return m_content.text; }
    int rowCount() const { return m_content.rowCount(); }
    QStringView rowText(int row) const { return m_content.row(row); }

    virtual RowLook look(int /*row*/) const { return {}; }
    /// The runs that touch a part of a row, in order and without overlap.
    virtual QList<Run> runs(int /*row*/, Span /*part*/) const { return {}; }
    /// Whether a button stands in the row's place, such as a fold. Its span is empty.
    virtual bool isButton(int /*row*/) const { return false; }

signals:
    /// The rows have nothing in common with the former ones.
    void replaced();
    /// From `first` on, `removed` rows have given way to `inserted` ones. The view stays on what it showed.
    void spliced(int first, int removed, int inserted);
    /// look() or runs() answer differently for the same text.
    void lookChanged();

protected:
    /// After a change, emit `replaced` or `spliced`.
    RowedText m_content;
};
