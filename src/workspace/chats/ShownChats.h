#pragma once

#include "base/RecordList.h"
#include "engine/library/Line.h"

#include <qqmlintegration.h>
#include <QUrl>
#include <QUuid>

class LibraryState;

/// A chat as the lists of chats show it.
struct ChatRow
{
    QUuid id;
    QString title;
    QUrl folder;
    bool pinned = false;

    bool operator==(const ChatRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(ChatRow, (), (id, title, folder, pinned))

/// The chats and the lines of the one on the screen. While a reply streams in, only its own row changes.
class ShownChats : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QAbstractItemModel *chats READ chats CONSTANT)
    Q_PROPERTY(QAbstractItemModel *lines READ lines CONSTANT)

public:
    explicit ShownChats(const LibraryState &library);

    QAbstractItemModel *chats() { return &m_chats; }
    QAbstractItemModel *lines() { return &m_lines; }

private:
    void showAll();
    void showChat(const QUuid &id);
    void showLines();

    const LibraryState &m_library;
    RecordList<ChatRow> m_chats;
    RecordList<Line> m_lines;
};
