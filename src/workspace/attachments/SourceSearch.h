#pragma once

#include "base/RecordList.h"
#include "workspace/attachments/ShownSource.h"

#include <qqmlintegration.h>

class ChatSources;

/// The sheet that lists and searches all sources of the chat, as they were when it opened.
class SourceSearch : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY isOpenChanged)
    /// Each a SourceRow.
    Q_PROPERTY(QAbstractItemModel *matches READ matches CONSTANT)
    /// The index of the match that Return opens. -1 without matches.
    Q_PROPERTY(int selection READ selection NOTIFY selected)

public:
    explicit SourceSearch(ChatSources &sources) : m_sources(sources) {}

    bool isOpen() const { return m_isOpen; }
    Q_INVOKABLE void begin();
    /// The view calls it when the sheet has gone. Only then does a chosen link open.
    Q_INVOKABLE void end();

    RecordList<SourceRow> *matches() { return &m_matchRows; }
    /// In names and texts. Blanks around the query don't count, and without one all sources match.
    Q_INVOKABLE void find(const QString &query);

    int selection() const { return m_selection; }
    /// Around the ends.
    Q_INVOKABLE void moveSelection(int steps);
    /// Selects the match and opens it.
    Q_INVOKABLE void open(int index);

signals:
    void isOpenChanged();
    /// Also for new matches, when the index stays the same.
    void selected();
    /// The sheet shall close.
    void linkChosen();

private:
    void select(int index);

    ChatSources &m_sources;
    bool m_isOpen = false;
    QList<Source> m_items;
    QList<Source> m_matches;
    RecordList<SourceRow> m_matchRows;
    int m_selection = -1;
    std::optional<Source> m_chosenLink;
};
