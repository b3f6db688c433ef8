#pragma once

#include <QFont>
#include <qqmlintegration.h>
#include <QQuickItem>
#include <QTextLayout>

/// What the shared labels and editors need of Qt's text items and QML cannot reach.
class TextDrawing : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// A long TextEdit draws only what is in sight, and after a selection some of those lines twice. Each new text
    /// switches that on again.
    Q_INVOKABLE void drawWhole(QQuickItem *editor) { editor->setFlag(QQuickItem::ItemObservesViewport, false); }

    /// Lets the paragraph at `position` keep its glyphs. Qt would shape it twice for each key: to wrap it, and to draw
    /// it.
    Q_INVOKABLE void keepGlyphs(QQuickItem *editor, int position) const;

    /// Such a text must wrap anywhere. For each line of a word that is too long, Qt measures all the rest of it:
    /// seconds for a pasted data URL.
    Q_INVOKABLE static bool hasEndlessWord(const QString &text);

    /// Puts so many pixels between the lines of a TextEdit, which has no property for it. A new text undoes it.
    Q_INVOKABLE void spaceLines(QQuickItem *editor, int spacing) const;

    /// The formats that draw emoji in colour and in one piece. Text fonts have some as plain signs, such as ❤ and the 1
    /// of a keycap, and Qt would take them from there.
    static QList<QTextLayout::FormatRange> emojiIn(const QString &text);
    /// Does so in a TextEdit, from now on.
    Q_INVOKABLE void colorEmoji(QQuickItem *editor) const;

    /// Begins another step of what can be undone when a blank stands before `position`. Qt makes one of all letters
    /// that are typed in a row, and so of a whole paragraph.
    Q_INVOKABLE void endStepAfterBlank(QQuickItem *editor, int position) const;

    /// `text` with so much of its middle replaced by "…" that it wraps into at most `lines` lines.
    Q_INVOKABLE QString cutInMiddle(const QString &text, const QFont &font, qreal width, int lines) const;
};
