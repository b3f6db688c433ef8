#pragma once

#include <QString>

#include <optional>

struct ThreadInfo;

/// The site that a chat remembers. Files are absolute paths.
namespace ChatSite {
/// The page that a preview begins with. A project that has no chat yet gives null.
std::optional<QString> entry(const ThreadInfo *chat, const QString &root);
/// A chat that remembers no site accepts any entry.
bool matchesEntry(const QString &entry, const ThreadInfo &chat);
/// The entry can still be shown, and is the chat's.
bool accepts(const QString &entry, const ThreadInfo &chat);
/// Forgets the page that was shown last when it belongs to another site.
void remember(const QString &entry, ThreadInfo &chat);

/// Something was said or done about a page, so there may be one in an unusual place.
bool isMentioned(const ThreadInfo &chat);
}
