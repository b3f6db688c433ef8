#pragma once

#include "base/Record.h"
#include "engine/library/ThreadInfo.h"

#include <QHash>

/// A text in three parts, of which the middle one is what was searched for. Without a hit all is in `before`.
struct MarkedText
{
    QString before = {}, hit = {}, after = {};

    bool operator==(const MarkedText &) const = default;
};
BOOST_DESCRIBE_STRUCT(MarkedText, (), (before, hit, after))

/// A chat that a search has found.
struct ChatMatch
{
    QUuid chat;
    bool pinned = false;
    MarkedText title, project;
    /// Null when the title or the project's name has matched.
    QUuid line = {};
    /// One line of the text around the hit.
    MarkedText excerpt = {};

    bool operator==(const ChatMatch &) const = default;
};
BOOST_DESCRIBE_STRUCT(ChatMatch, (), (chat, pinned, title, project, line, excerpt))

/// A copy of all chats with their texts folded, so that a search ignores case and accents. For any thread.
class ChatIndex
{
public:
    using ProjectNames = QHash<QUrl, QString>;

    /// Takes as long as the chats are.
    static ChatIndex of(const QList<ThreadInfo> &chats, const ProjectNames &names);
    /// What an empty query finds, for which no index is needed.
    static QList<ChatMatch> all(const QList<ThreadInfo> &chats, const ProjectNames &names);

    /// The chats in their order whose title, project name or messages contain the query, each with its newest hit.
    QList<ChatMatch> find(const QString &query) const;

private:
    struct Entry
    {
        ThreadInfo chat;
        QString project;
        // As UTF-8, which is half as large and is searched several times as fast.
        std::string foldedTitle, foldedProject;
        std::vector<std::string> foldedLines;
    };

    QList<Entry> m_entries;
};
