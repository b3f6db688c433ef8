#pragma once

#include <QObject>
#include <QProperty>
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

/// The chats, and which of them is on the screen. A reply that streams in changes no row.
class ShownChats : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool hasCurrent READ hasCurrent NOTIFY currentChanged)
    Q_PROPERTY(QVariant currentID READ currentID NOTIFY currentChanged)
    Q_PROPERTY(bool currentIsPinned READ currentIsPinned NOTIFY currentIsPinnedChanged)
    Q_PROPERTY(QString conversationTitle READ conversationTitle NOTIFY conversationTitleChanged)

public:
    explicit ShownChats(const LibraryState &library);

    /// In the order of the library. The same shared list for as long as none of them changes.
    const QList<ChatRow> &chatRows() const { return m_chats; }

    /// False for a new chat, which exists only once its first message is sent.
    bool hasCurrent() const { return !currentID().isNull(); }
    QUuid currentID() const { return m_currentID; }
    bool currentIsPinned() const { return m_currentIsPinned; }
    QString conversationTitle() const { return m_conversationTitle; }

signals:
    void currentChanged();
    void currentIsPinnedChanged();
    void conversationTitleChanged();

private:
    void showAll();
    void showChat(const QUuid &id);
    void showCurrent();

    const LibraryState &m_library;
    QList<ChatRow> m_chats;
    Q_OBJECT_BINDABLE_PROPERTY(ShownChats, QUuid, m_currentID, &ShownChats::currentChanged)
    Q_OBJECT_BINDABLE_PROPERTY(ShownChats, bool, m_currentIsPinned, &ShownChats::currentIsPinnedChanged)
    Q_OBJECT_BINDABLE_PROPERTY(ShownChats, QString, m_conversationTitle, &ShownChats::conversationTitleChanged)
};
