#pragma once

#include <QString>

#include <functional>

/// What a folder holds at some depth.
struct FolderItem
{
    /// Relative to the folder that is walked.
    QString path;
    QString name;
    bool isFolder = false;
    bool isFile = false;
    /// 1 for the folder's own children.
    int depth = 1;
};

/// Shows the visitor what lies below a folder, nearest first, without hidden names and links. It returns whether to
/// look into the item, if that is a folder.
///
/// Ends after the given number of items, links among them, so that a huge project costs a bounded time.
void walkFolder(const QString &folder, int mostItems, const std::function<bool(const FolderItem &)> &visit);
