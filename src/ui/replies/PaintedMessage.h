#pragma once

#include "ui/controls/TiledItem.h"
#include "ui/replies/Typesetter.h"

#include <QElapsedTimer>

/// Prose, a table or a plain text, painted, with a selection and links. See MessageText.
///
/// It is one item however many lines and cells it has, and its size is right as soon as its properties are set.
class PaintedMessage : public TiledItem
{
    Q_OBJECT
    QML_ELEMENT
    /// A ReplyPiece, or a string that is shown as it stands.
    Q_PROPERTY(QVariant content MEMBER m_content NOTIFY changed)
    /// The width to wrap at.
    Q_PROPERTY(double room MEMBER m_room NOTIFY changed)
    Q_PROPERTY(QFont font MEMBER m_font NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
    /// The opaque colour behind it. On a transparent one Qt paints letters heavier than those of other text.
    Q_PROPERTY(QColor ground MEMBER m_ground NOTIFY changed)
    Q_PROPERTY(QColor quoteColor MEMBER m_quoteColor NOTIFY changed)
    Q_PROPERTY(QColor linkColor MEMBER m_linkColor NOTIFY changed)
    Q_PROPERTY(QColor ruleColor MEMBER m_ruleColor NOTIFY changed)
    Q_PROPERTY(QColor selectionColor MEMBER m_selectionColor NOTIFY changed)
    /// The characters that are shown.
    Q_PROPERTY(QString text READ text NOTIFY textChanged)
    Q_PROPERTY(QString selectedText READ selectedText NOTIFY selectionChanged)
    /// The beginning of the address to which the link under the pointer leads. Empty when there is none.
    Q_PROPERTY(QString pointedAddress MEMBER m_pointedAddress NOTIFY pointedAddressChanged)
    /// The mouse draws out a selection, and has come to this point of the window.
    Q_PROPERTY(bool isDragged MEMBER m_isDragged NOTIFY dragged)
    Q_PROPERTY(QPointF pointer MEMBER m_pointer NOTIFY dragged)

public:
    PaintedMessage();

    QString text() const { return m_page.text; }
    QString selectedText() const { return m_page.text.mid(m_selection.start, m_selection.end - m_selection.start); }
    Q_INVOKABLE void selectAll() { select({0, m_page.text.size()}); }
    Q_INVOKABLE void copy() const;
    /// The selection reaches to the pointer, under which the text may have scrolled on.
    Q_INVOKABLE void followPointer();

signals:
    void changed();
    void textChanged();
    void selectionChanged();
    void pointedAddressChanged();
    void linkActivated(const QUrl &link);
    void dragged();

protected:
    void componentComplete() override;
    void paint(QPainter &painter, const QRectF &area) const override;
    QColor groundOf(const QRectF &) const override { return m_ground; }

    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseUngrabEvent() override;
    void hoverMoveEvent(QHoverEvent *event) override;
    void hoverLeaveEvent(QHoverEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    struct Range
    {
        qsizetype start = 0;
        qsizetype end = 0;

        bool operator==(const Range &) const = default;
    };
    /// What a click selects, and by what a drag extends it.
    enum class Unit { character, word, line };

    void typeset();
    void pointAt(const QUrl &link);
    void select(const Range &range);
    Range unitNear(const QPointF &point) const;
    void beginSelection(Unit unit, const QPointF &point);
    qsizetype selectedLink() const;
    bool selectLink(qsizetype index);

    QVariant m_content;
    double m_room = 0;
    QFont m_font;
    QColor m_color, m_ground, m_quoteColor, m_linkColor, m_ruleColor, m_selectionColor;

    TextPage m_page;
    QString m_pointedAddress;
    Range m_selection;
    Range m_anchor;
    Unit m_unit = Unit::character;
    QPointF m_pressed;
    QPointF m_pointer;
    bool m_isDragged = false;
    QElapsedTimer m_sinceDoubleClick;
};
