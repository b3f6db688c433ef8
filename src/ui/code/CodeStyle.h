#pragma once

#include "base/CodeSource.h"

#include <QColor>
#include <QFont>
#include <qqmlintegration.h>
#include <QVariantMap>

/// The measures and colours of a code view, in logical pixels.
class CodeStyle : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QString fontFamily MEMBER fontFamily NOTIFY changed)
    /// May be a fraction, which a font's `pixelSize` may not.
    Q_PROPERTY(qreal fontSize MEMBER fontSize NOTIFY changed)
    /// Of a row that takes one line.
    Q_PROPERTY(int rowHeight MEMBER rowHeight NOTIFY changed)
    /// What each further line adds to a row that wraps.
    Q_PROPERTY(int lineHeight MEMBER lineHeight NOTIFY changed)
    /// Of a row that is a button.
    Q_PROPERTY(int buttonHeight MEMBER buttonHeight NOTIFY changed)

    /// Between the gutter and the text.
    Q_PROPERTY(int leftPadding MEMBER leftPadding NOTIFY changed)
    Q_PROPERTY(int rightPadding MEMBER rightPadding NOTIFY changed)
    Q_PROPERTY(int topPadding MEMBER topPadding NOTIFY changed)
    Q_PROPERTY(int bottomPadding MEMBER bottomPadding NOTIFY changed)
    /// Of the corners of `background`.
    Q_PROPERTY(int radius MEMBER radius NOTIFY changed)

    /// The gutter stays in its place while the text scrolls sideways. 0 for none.
    Q_PROPERTY(int gutterWidth MEMBER gutterWidth NOTIFY changed)
    /// Lies over the ground of each row in the gutter.
    Q_PROPERTY(QColor gutterColor MEMBER gutterColor NOTIFY changed)
    /// Where the labels end in the gutter.
    Q_PROPERTY(int labelRight MEMBER labelRight NOTIFY changed)
    Q_PROPERTY(QFont labelFont MEMBER labelFont NOTIFY changed)
    Q_PROPERTY(qreal labelOpacity MEMBER labelOpacity NOTIFY changed)

    /// Opaque, or transparent.
    Q_PROPERTY(QColor background MEMBER background NOTIFY changed)
    /// The colour of each CodeSource::Ink, by its name.
    Q_PROPERTY(QVariantMap inks MEMBER inks NOTIFY changed)
    Q_PROPERTY(qreal textOpacity MEMBER textOpacity NOTIFY changed)
    Q_PROPERTY(QColor selectionColor MEMBER selectionColor NOTIFY changed)
    /// Behind the marked row.
    Q_PROPERTY(QColor markColor MEMBER markColor NOTIFY changed)
    /// Of the caret, and of the bar at the left edge of the marked row.
    Q_PROPERTY(QColor accent MEMBER accent NOTIFY changed)
    Q_PROPERTY(int barWidth MEMBER barWidth NOTIFY changed)
    /// A tinted row has such a bar too, in its tint.
    Q_PROPERTY(bool barsTintedRows MEMBER barsTintedRows NOTIFY changed)

public:
    QString fontFamily;
    qreal fontSize = 12;
    int rowHeight = 20, lineHeight = 16, buttonHeight = 32;
    int leftPadding = 0, rightPadding = 0, topPadding = 0, bottomPadding = 0, radius = 0;
    int gutterWidth = 0, labelRight = 0;
    QColor gutterColor = Qt::transparent;
    QFont labelFont;
    qreal labelOpacity = 1;
    QColor background = Qt::transparent;
    QVariantMap inks;
    qreal textOpacity = 1;
    QColor selectionColor, markColor, accent;
    int barWidth = 2;
    bool barsTintedRows = false;

    /// The same font, drawn alike at any place and on any ground.
    static QFont forGrid(QFont font);
    /// At the nearest whole size: draw it enlarged by fontScale().
    QFont font() const;
    qreal fontScale() const { return fontSize / qRound(fontSize); }
    qreal columnWidth() const;
    QColor colorOf(CodeSource::Ink ink, qreal opacity = 1) const;

signals:
    void changed();
};
