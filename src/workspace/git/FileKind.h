#pragma once

#include "engine/changes/Change.h"

#include <QObject>
#include <qqmlintegration.h>

/// A Change::Kind for the views, or None for a text that belongs to no file.
namespace FileKind {
Q_NAMESPACE
QML_ELEMENT

enum Value { None, Tracked, Added, Preview };
Q_ENUM_NS(Value)

inline Value of(Change::Kind kind)
{
    return kind == Change::Kind::tracked ? Tracked : kind == Change::Kind::added ? Added : Preview;
}

inline Change::Kind toChangeKind(Value kind)
{
    return kind == Tracked ? Change::Kind::tracked : kind == Added ? Change::Kind::added : Change::Kind::preview;
}
}
