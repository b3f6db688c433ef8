#pragma once

#include "base/CodeSource.h"

/// What stands between the tags of a script or style element.
struct EmbeddedCode
{
    CodeSource::Span content;
    bool isStyle = false;
};

/// In order. An element inside a comment doesn't count, nor one that is never closed.
QList<EmbeddedCode> embeddedCode(QStringView markup);
