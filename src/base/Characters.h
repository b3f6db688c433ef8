#pragma once

#include <QString>

/// Texts measured in grapheme clusters: an emoji or an accented letter is one.
///
/// All but count() read only as far as the limit, so one on a megabyte costs no more than one on a line.
namespace Characters {
qsizetype count(const QString &text);

bool areMoreThan(qsizetype count, const QString &text);

/// The whole text when it has no more.
QString first(qsizetype count, const QString &text);
QString last(qsizetype count, const QString &text);

/// True when one does not show: a control character, or a format character such as a direction mark. Reads all.
bool hasHidden(const QString &text);
}
