#pragma once

#include <QString>

/// What a page says, in one line: without scripts, styles, drawings and tags, and with `&lt;`, `&gt;` and `&amp;`
/// decoded. The time grows only with the length, however hostile the markup is.
QString htmlText(const QString &html);
