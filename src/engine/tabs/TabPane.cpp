/*
 * Tells from a pane's kind and path whether it needs the project and what its tab is called.
 */
#include "engine/tabs/TabPane.h"

#include "platform/Paths.h"

#include <QDir>

using namespace Qt::StringLiterals;

bool TabPane::needsProject() const
{
    return kind == files || kind == changes || kind == directory || kind == document;
}

QString TabPane::label() const
{
    switch (kind) {
    case start:
        return u"New tab"_s;
    case files:
        return u"Files"_s;
    case changes:
        return u"Changes"_s;
    case sideChat:
        return u"Side chat"_s;
    case directory:
    case document:
        return QDir(path).dirName();
    case page:
        break;
    }
    return {};
}

QString TabPane::projectLabel(const QString &root) const
{
    // With the root "/p", "/p/src/a.cpp" gives "src/a.cpp". The root itself would give ".", so it
    // takes its name from label().
    const bool isBelowRoot = !root.isEmpty() && !path.isEmpty() && path != root && Paths::isInside(path, root);
    return isBelowRoot ? QDir(root).relativeFilePath(path) : label();
}
