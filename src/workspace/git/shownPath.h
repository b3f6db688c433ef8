#pragma once

#include "base/Cell.h"

/// A path in git's bytes as one line, in which no character hides or reorders the others.
inline QString shownPath(const QByteArray &path)
{
    return nameOnOneLine(QString::fromUtf8(path));
}
