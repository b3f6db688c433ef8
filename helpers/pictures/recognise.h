#pragma once

#include <QImage>

#include <optional>

/// The lines of English text in a picture of dark ink on white, in Format_Grayscale8. Empty when it has no words, or
/// only such as Tesseract sees in a photo. Returns std::nullopt when the language's data is not installed.
///
/// It stops soon after it has as much as an attachment may hold.
std::optional<QString> recognise(const QImage &ink);
