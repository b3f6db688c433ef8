#pragma once

#include "ui/transcript/ListPlacement.h"
#include "ui/transcript/RowHeights.h"

#include <QProperty>
#include <qqmlintegration.h>
#include <QTimer>
#include <QUuid>
#include <QVariantAnimation>

class ChatRows;
class Transcript;
Q_MOC_INCLUDE("workspace/transcript/Transcript.h")

/// Keeps the end of the transcript in view while it grows, and leaves it alone while the user reads further up.
///
/// It is an item so that it can act in the polish of a frame: after the rows have their heights, before they are drawn.
class ReadingPosition : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    /// A ListView of the transcript's rows, whose items have the property `gap`: the room above their content.
    Q_PROPERTY(QQuickItem *list READ list WRITE setList REQUIRED)
    Q_PROPERTY(ChatRows *rows MEMBER m_rows REQUIRED)
    /// For the search and the jump strip. Null in a side chat, which has neither.
    Q_PROPERTY(Transcript *transcript MEMBER m_transcript)
    /// Of the title line above the list. Places in the view are shares of both together.
    Q_PROPERTY(double headerHeight MEMBER m_headerHeight)
    /// The user holds the scroll bar.
    Q_PROPERTY(bool isHeld READ isHeld WRITE setHeld)
    /// The heading of the run that the user is opening, else -1. Following the end does not push it out of sight.
    Q_PROPERTY(int openingRow READ openingRow WRITE setOpeningRow)

    /// The end lies far below what is in sight.
    Q_PROPERTY(bool away READ isAway NOTIFY awayChanged)
    /// The index among the prompts of the one that the reader has reached.
    Q_PROPERTY(int activePrompt READ activePrompt NOTIFY activePromptChanged)
    /// For the scroll bar: how much of the whole lies above the view, and how much in it.
    Q_PROPERTY(double shareAbove READ shareAbove NOTIFY sharesChanged)
    Q_PROPERTY(double shareInSight READ shareInSight NOTIFY sharesChanged)

public:
    ReadingPosition();

    QQuickItem *list() const { return m_placement.list(); }
    void setList(QQuickItem *list) { m_placement = ListPlacement(list); }
    bool isHeld() const { return m_isHeld; }
    void setHeld(bool isHeld);
    int openingRow() const { return m_openingRow; }
    void setOpeningRow(int row);
    bool isAway() const { return m_away; }
    int activePrompt() const { return m_activePrompt; }
    double shareAbove() const { return m_shareAbove; }
    double shareInSight() const { return m_shareInSight; }

    /// The user scrolls. A share of 1 is the end. `noteScroll` is for a move that has already happened.
    Q_INVOKABLE void scrollBy(double distance);
    Q_INVOKABLE void scrollTo(double shareAbove);
    Q_INVOKABLE void noteScroll();

    Q_INVOKABLE void jumpToLatest();
    Q_INVOKABLE void jumpToPrompt(const QUuid &line, int milliseconds);

signals:
    void awayChanged();
    void activePromptChanged();
    void sharesChanged();

protected:
    void componentComplete() override;
    void updatePolish() override;

private slots:
    void settleSoon();

private:
    /// A line that is to stand at a share of the view's height, or is still `offset` below that on its way there.
    struct Anchor
    {
        QUuid line;
        double share = 0;
        double offset = 0;
    };

    void beginChat();
    void estimate(int first, int last);
    void showShare(double shareAbove);
    void showAtTop(const RowHeights::Place &place);
    void revealSearchTarget();
    void revealFocus();
    void setAnchor(const Anchor &anchor);
    void holdAnchor();
    void dropAnchor();
    std::optional<double> topOfContent(int row) const;
    double yAtShare(double share) const;
    void followEnd(int rowToKeep);
    void judgeDistance();
    double totalHeight() const;
    void measure();

    ListPlacement m_placement;
    ChatRows *m_rows = nullptr;
    Transcript *m_transcript = nullptr;
    double m_headerHeight = 0;

    bool m_isSettling = false;
    bool m_trackingBottom = true;
    /// The end has moved without the user's doing since it was last followed.
    bool m_isBehind = true;
    double m_distance = 0;
    bool m_isHeld = false;
    int m_openingRow = -1;
    /// The same for one frame longer: the last step of the opening is laid out after its end.
    int m_rowToKeep = -1;
    /// Runs for a moment after a turn of the wheel or a key.
    QTimer m_scrolling;
    std::optional<double> m_wantedShare;
    std::optional<Anchor> m_anchor;
    QVariantAnimation m_jump;
    RowHeights m_heights;
    /// What the reader has before them. Rows get other heights when the list gets another width.
    RowHeights::Place m_top;
    double m_width = 0;

    Q_OBJECT_BINDABLE_PROPERTY(ReadingPosition, bool, m_away, &ReadingPosition::awayChanged)
    Q_OBJECT_BINDABLE_PROPERTY(ReadingPosition, int, m_activePrompt, &ReadingPosition::activePromptChanged)
    Q_OBJECT_BINDABLE_PROPERTY(ReadingPosition, double, m_shareAbove, &ReadingPosition::sharesChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(ReadingPosition, double, m_shareInSight, 1, &ReadingPosition::sharesChanged)
};
