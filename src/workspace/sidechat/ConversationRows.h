#pragma once

#include "base/RecordList.h"
#include "base/Scope.h"
#include "engine/library/Conversation.h"

#include <QProperty>
#include <qqmlintegration.h>

struct Core;

struct ConversationRow
{
    QUuid id;
    /// On one line.
    QString title;

    bool operator==(const ConversationRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(ConversationRow, (), (id, title))

/// The saved conversations that the sidebar lists in chat mode, and the search through them.
class ConversationRows : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// Each a ConversationRow, the one that was answered last on top. During a search they are still the former ones.
    Q_PROPERTY(QAbstractItemModel *results READ results CONSTANT)
    /// In the library, whatever the query is.
    Q_PROPERTY(bool hasAny READ hasAny NOTIFY hasAnyChanged)
    Q_PROPERTY(bool chatSearch READ chatSearch NOTIFY chatSearchChanged)

public:
    explicit ConversationRows(Core &core);

    RecordList<ConversationRow> *results() { return &m_results; }
    bool hasAny() const { return m_hasAny; }

    /// The search field is shown.
    bool chatSearch() const { return m_chatSearch; }
    Q_INVOKABLE void openSearch();
    Q_INVOKABLE void closeSearch();
    /// Lists the conversations that hold the text as it was typed, in any case.
    Q_INVOKABLE void find(const QString &query);

signals:
    void hasAnyChanged();
    void chatSearchChanged();
    /// Also when the field is there already.
    void searchOpened();

private:
    void followLibrary();
    void update();
    Task<> search();

    Core &m_core;
    /// What the results are made from. Empty in code mode, where nobody sees them.
    QList<Conversation> m_listed;
    QString m_query;
    RecordList<ConversationRow> m_results;
    Q_OBJECT_BINDABLE_PROPERTY(ConversationRows, bool, m_hasAny, &ConversationRows::hasAnyChanged)
    Q_OBJECT_BINDABLE_PROPERTY(ConversationRows, bool, m_chatSearch, &ConversationRows::chatSearchChanged)
    Scope m_work;
};
