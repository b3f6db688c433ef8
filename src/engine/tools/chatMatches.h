#pragma once

#include "engine/library/Library.h"

/// For the model: an excerpt of the newest message with all the words, from each of the first six chats that have one.
/// Reads every message when nothing is found, so it belongs on a worker thread.
QString chatMatches(const QList<ThreadInfo> &chats, const QString &query);

/// The same in the chats of a project, or without one in all, the general chats last. Never in the current chat, which
/// the model knows.
QString searchEarlierChats(const Library &library, const std::optional<QUrl> &project, const QString &query);
