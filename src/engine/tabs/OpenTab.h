#pragma once

#include <QList>
#include <QString>
#include <QUuid>

/// What a tab beside the chat shows.
struct TabPane
{
    enum Kind { start, files, changes, directory, document, page, sideChat };

    Kind kind = start;
    /// Of a directory or a document. Absolute.
    QString path = {};

    bool operator==(const TabPane &) const = default;
};

/// A tab beside the chat, and where it has been.
struct OpenTab
{
    QUuid id;
    TabPane pane;
    /// The oldest first.
    QList<TabPane> backStack = {};
    QList<TabPane> forwardStack = {};
    /// It shows the site of the chat, which is found again by itself.
    bool isSitePreview = false;
};
