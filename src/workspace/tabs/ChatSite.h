#pragma once

#include <QString>

struct ThreadInfo;

/// The site that a chat remembers. Files are absolute paths.
namespace ChatSite {
/// A chat that remembers no site accepts any entry.
bool matchesEntry(const QString &entry, const ThreadInfo &chat);
/// The entry can still be shown, and is the chat's.
bool accepts(const QString &entry, const ThreadInfo &chat);
/// Forgets the page that was shown last when it belongs to another site.
void remember(const QString &entry, ThreadInfo &chat);

/// Something was said or done about a page, so there may be one in an unusual place.
bool isMentioned(const ThreadInfo &chat);
}
