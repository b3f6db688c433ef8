#pragma once

#include "engine/library/Library.h"

/// The chats that the model may search: those of a project, or without one all, the general chats last. Never the
/// current one, which the model knows.
QList<ThreadInfo> earlierChats(const Library &library, const std::optional<QUrl> &project);

/// For the model: an excerpt of the newest message with all the words, from each of the first six chats that have one.
/// Reads every message when nothing is found, so it belongs on a worker thread.
QString chatMatches(const QList<ThreadInfo> &chats, const QString &query);
