#pragma once

#include <QtGlobal>

/// What we and helpers/pictures agree on.
///
/// The reader gets the name of a format as its argument and the picture on its standard input. It prints the thumbnail,
/// a PNG in Base64, as one line, and later the text in UTF-8.
namespace ReaderProtocol {
/// The model gets no more of any attachment.
inline constexpr qsizetype mostCharacters = 12'000;

enum ExitCode { success = 0, unreadablePicture = 1, missingLanguage = 2 };
}
