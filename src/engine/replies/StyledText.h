#pragma once

#include <QList>
#include <QString>
#include <QUrl>

/// The characters of a line as they are shown, and beside them their styles. No markup is left that a view could
/// interpret.
struct StyledText
{
    struct Style
    {
        bool strong = false;
        bool emphasised = false;
        bool struck = false;
        bool code = false;
        /// Empty unless it leads to a web page.
        QUrl link = {};

        bool operator==(const Style &) const = default;
    };

    /// In units of UTF-16.
    struct Span
    {
        qsizetype start = 0;
        qsizetype length = 0;
        Style style = {};

        bool operator==(const Span &) const = default;
    };

    QString text = {};
    /// In order and without overlap. What lies between them is plain.
    QList<Span> spans = {};

    bool operator==(const StyledText &) const = default;

    /// Reads the inline Markdown of one line. Blanks and HTML stay as typed, a picture is its text. U+FFFD stands
    /// in place of what would turn the direction of the text around.
    static StyledText markdown(const QString &line);
};
