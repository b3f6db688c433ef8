#pragma once

#include "base/Task.h"

#include <QString>

#include <chrono>
#include <optional>

/// Lays out minified scripts and style sheets for reading, in a process of its own that ends with the task.
namespace BundleFormatter {
/// The same text with other white space. Returns std::nullopt for another kind of file, for one without a very long
/// line or of more than 1 MB, and whenever the formatter fails, changes anything else or passes the limit.
Task<std::optional<QString>> format(
    QString text, QString extension, std::chrono::milliseconds limit = std::chrono::seconds(5));
}
