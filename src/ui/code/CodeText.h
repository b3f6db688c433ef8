#pragma once

#include "base/RecordList.h"
#include "base/TextRows.h"
#include "ui/code/CodeSelection.h"
#include "ui/code/CodeStyle.h"
#include "ui/controls/TiledItem.h"

#include <QTimer>

struct CodeSourceForViews
{
    Q_GADGET
    QML_FOREIGN(CodeSource)
    QML_ANONYMOUS
};

/// A row of a code view in whose place a button stands.
struct ButtonRow
{
    int id = 0;
    /// From the top of the content, whatever is scrolled.
    double rowTop = 0;

    bool operator==(const ButtonRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(ButtonRow, (), (id, rowTop))

/// Code of any length that can be scrolled, selected and copied. Views use CodeView, which adds the controls.
///
/// It is as high as its text unless it is given a height; either way only the rows in the window are painted.
class CodeText : public TiledItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(CodeSource *source READ source WRITE setSource NOTIFY sourceChanged)
    /// The text of the source. Setting it does without a source: the rows end at "\n" and have no colours.
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)
    Q_PROPERTY(int length READ length NOTIFY textChanged)
    Q_PROPERTY(CodeStyle *style READ style CONSTANT)
    /// Otherwise long rows scroll sideways.
    Q_PROPERTY(bool wrapped MEMBER m_wrapped NOTIFY wrappedChanged)
    /// -1 for none.
    Q_PROPERTY(int markedRow MEMBER m_markedRow NOTIFY markedRowChanged)

    /// With the gutter and the paddings.
    Q_PROPERTY(QSizeF contentSize READ contentSize NOTIFY laidOut)
    /// How far the content is scrolled.
    Q_PROPERTY(QPointF origin READ origin WRITE setOrigin NOTIFY originChanged)
    /// The same, with the way down counted in rows and parts of a row. That holds at another width too.
    Q_PROPERTY(QPointF rowOrigin READ rowOrigin WRITE setRowOrigin NOTIFY originChanged)

    // In UTF-16 units of `text`. Assistive technology looks for properties of these names.
    Q_PROPERTY(int selectionStart READ selectionStart NOTIFY selectionChanged)
    Q_PROPERTY(int selectionEnd READ selectionEnd NOTIFY selectionChanged)
    Q_PROPERTY(int cursorPosition READ cursorPosition NOTIFY selectionChanged)
    Q_PROPERTY(QString selectedText READ selectedText NOTIFY selectionChanged)
    /// Otherwise the selection goes with the focus, so that a page of several views shows only one.
    Q_PROPERTY(bool keepsSelection MEMBER m_keepsSelection NOTIFY keepsSelectionChanged)

    /// The gutter cell under the pointer, if it has a tooltip. It is empty otherwise.
    Q_PROPERTY(QRectF pointedCell READ pointedCell NOTIFY pointedChanged)
    Q_PROPERTY(QString pointedTip READ pointedTip NOTIFY pointedChanged)
    Q_PROPERTY(bool pointsAtButton READ pointsAtButton NOTIFY pointedChanged)
    Q_PROPERTY(int pointedRow READ pointedRow NOTIFY pointedChanged)
    /// Each ButtonRow in sight.
    Q_PROPERTY(QAbstractItemModel *buttonRows READ buttonRows CONSTANT)

public:
    enum Placement { AtTop, InCentre, InSight };
    Q_ENUM(Placement)

    CodeText();

    CodeSource *source() const { return m_source; }
    void setSource(CodeSource *source);
    QString text() const { return m_source->text(); }
    void setText(const QString &text) { m_plainRows.setText(text); }
    int length() const { return int(m_layout.text().size()); }
    CodeStyle *style() { return &m_style; }

    QSizeF contentSize() const;
    QPointF origin() const { return m_origin; }
    void setOrigin(QPointF origin);
    QPointF rowOrigin() const;
    void setRowOrigin(QPointF origin);
    /// A row that doesn't exist is ignored.
    Q_INVOKABLE void showRow(int row, Placement placement);
    /// A position that is out of sight comes to the centre, sideways too.
    Q_INVOKABLE void showPosition(int position);
    /// Where the topmost line in sight begins.
    Q_INVOKABLE int topPosition() const { return hasRow(0) ? positionOf(m_layout.placeAt({0, -corner().y()})) : 0; }

    int selectionStart() const { return positionOf(m_selection.start()); }
    int selectionEnd() const { return positionOf(m_selection.end()); }
    int cursorPosition() const { return positionOf(m_selection.caret()); }
    Q_INVOKABLE void select(int start, int end);
    Q_INVOKABLE void selectAll() { select(0, length()); }
    QString selectedText() const;
    Q_INVOKABLE void copy() const;

    QRectF pointedCell() const;
    QString pointedTip() const { return lookOf(m_pointedRow).labelTip; }
    bool pointsAtButton() const { return lookOf(m_pointedRow).labelIsButton; }
    int pointedRow() const { return m_pointedRow; }
    QAbstractItemModel *buttonRows() { return &m_buttonRows; }

signals:
    void sourceChanged();
    void textChanged();
    void wrappedChanged();
    void markedRowChanged();
    void laidOut();
    void originChanged();
    void selectionChanged();
    void keepsSelectionChanged();
    void pointedChanged();
    /// The button in the row's gutter was pressed, or Return while the caret was in that row.
    void labelPressed(int row);

protected:
    void paint(QPainter &painter, const QRectF &area) const override;
    QColor groundOf(const QRectF &area) const override;
    void componentComplete() override;
    void geometryChange(const QRectF &geometry, const QRectF &former) override;

    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *) override {}
    void mouseUngrabEvent() override { m_dragScroll.stop(); }
    void hoverMoveEvent(QHoverEvent *event) override { pointAt(event->position()); }
    void hoverLeaveEvent(QHoverEvent *) override { pointAt(std::nullopt); }
    void wheelEvent(QWheelEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    // CodeText.cpp: the rows, and where they lie.
    void readRows();
    void spliceRows(int first, int removed, int inserted);
    void layOut();
    void finishLayout(QPointF origin);
    void scrollTo(QPointF origin);
    void scrollUntilPainted(const std::function<void()> &scroll);
    void bringIntoSight(const QRectF &inText);
    void showView();
    void showScrolled(QPointF distance);
    void placeButtons();
    void showSelection();
    void showDraggedSelection(CodePlace formerStart, CodePlace formerEnd);
    QPointF corner() const;
    int positionOf(CodePlace place) const { return hasRow(place.row) ? int(m_layout.positionOf(place)) : 0; }
    bool hasRow(int row) const { return row >= 0 && row < m_layout.rowCount(); }
    CodeSource::RowLook lookOf(int row) const;

    // CodeTextInput.cpp: the keys and the mouse.
    bool moveCaret(const QKeyEvent &key);
    void dragSelection();
    void scrollTowardsPointer();
    void pointAt(std::optional<QPointF> point);

    TextRows m_plainRows;
    CodeSource *m_source = nullptr;
    CodeStyle m_style;
    CodeLayout m_layout;
    CodeSelection m_selection{m_layout};
    RecordList<ButtonRow> m_buttonRows;

    bool m_wrapped = false;
    int m_markedRow = -1;
    bool m_keepsSelection = false;
    QPointF m_origin;
    /// Until the next picture, because a view is often told where to scroll before it has been given its size.
    mutable std::function<void()> m_scrollAgain;

    /// Only for those who use the keys.
    bool m_showsCaret = false;
    struct
    {
        QPointF point;
        quint64 time = 0;
        int count = 0;
    } m_clicks;
    QPointF m_dragPoint;
    QTimer m_dragScroll;
    std::optional<QPointF> m_pointer;
    int m_pointedRow = -1;
};
