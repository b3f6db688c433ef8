#pragma once

#include "base/RecordList.h"
#include "engine/library/Line.h"
#include "workspace/attachments/ShownSource.h"

#include <qqmlintegration.h>
#include <QTimer>

class RightPane;
class SourceReview;
struct Core;

/// The sources of the chat on the screen: the attachments of its draft, then those and the links of its messages from
/// the newest on, each once.
class ChatSources : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// The first three, each a SourceRow. Like `hasReady` they are up to date only while a view watches.
    Q_PROPERTY(QAbstractItemModel *first READ first CONSTANT)
    /// There is one that is not being read.
    Q_PROPERTY(bool hasReady READ hasReady NOTIFY hasReadyChanged)

public:
    ChatSources(Core &core, RightPane &pane, SourceReview &review);

    /// Until the view is destroyed.
    Q_INVOKABLE void watch(QObject *view);
    RecordList<SourceRow> *first() { return &m_firstRows; }
    bool hasReady() const { return m_hasReady; }
    /// By its index in `first`.
    Q_INVOKABLE void openFirst(int index);

    /// All but those that are being read.
    QList<Source> readySources();
    /// A link opens in a new tab. Any other opens in the review, with those of `among` that are no links.
    void open(const Source &source, QList<Source> among);

signals:
    void hasReadyChanged();

private:
    /// What was found in a line, and in which state of it.
    struct LineLinks
    {
        GrowingText text;
        QList<Line::Step> steps;
        QStringList links;
    };

    QList<Source> sources(qsizetype enough);
    const QStringList &linksOf(const Line &line, qsizetype index);
    void update();

    Core &m_core;
    RightPane &m_pane;
    SourceReview &m_review;
    int m_watcherCount = 0;
    QTimer m_nextUpdate;
    /// By the indices of the lines.
    QList<LineLinks> m_links;
    QList<Source> m_first;
    RecordList<SourceRow> m_firstRows;
    bool m_hasReady = false;
};
