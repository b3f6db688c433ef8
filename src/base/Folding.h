#pragma once

#include <QString>

#include <optional>

/// Searches that ignore case and accents: "CAFE" finds "Café", and "strasse" finds "Straße".
///
/// A table does it, a few nanoseconds for each character, on any thread. `QString::normalized()` takes minutes on long
/// texts. Letters beyond the first 65,536 of Unicode are compared as they are.
namespace Folding {
/// In lower case and without accents. Its length can differ from that of the text.
QString folded(QStringView text);

/// Indices into the text as it was given.
struct Hit
{
    qsizetype start = 0;
    qsizetype length = 0;

    bool operator==(const Hit &) const = default;
};

/// The first occurrence. A query that is empty, or only accents, occurs nowhere.
std::optional<Hit> find(QStringView query, QStringView text);
}
