#pragma once

#include <QObject>
#include <QString>

namespace TabPaneEnum {
Q_NAMESPACE

/// Views say `TabPane.Kind.page`.
enum class Kind { start, files, changes, directory, document, page, sideChat };
Q_ENUM_NS(Kind)
}

/// What a tab beside the chat shows.
struct TabPane
{
    using Kind = TabPaneEnum::Kind;
    using enum TabPaneEnum::Kind;

    Kind kind = start;
    /// Of a directory or a document. Absolute.
    QString path = {};

    bool operator==(const TabPane &) const = default;

    /// It shows a part of the project, and so needs its folder.
    bool needsProject() const;

    /// The title of a tab. Empty for a page, which has a title of its own.
    QString label() const;
    /// The same, but the path below the root for what lies there.
    QString projectLabel(const QString &root) const;
};
