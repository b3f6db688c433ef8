#pragma once

#include "base/CodeSource.h"

/// The colours of source code, for the file viewer and for diffs.
namespace FileSyntax {
/// The coloured parts of a text, in order and without overlap. None when the extension, which has no dot, names no
/// language that we know. The time grows with the length of the text alone, whatever it holds. Any thread may ask.
QList<CodeSource::Run> render(QStringView text, const QString &extension);
}
