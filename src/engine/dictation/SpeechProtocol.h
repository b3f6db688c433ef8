#pragma once

/// What we and helpers/dictation agree on.
///
/// The helper records until it is ended or the user has stopped speaking. Whenever it understands more, or better, it
/// prints all words so far as one line.
namespace SpeechProtocol {
/// Not 1, with which the engine ends the process after an inner error.
enum ExitCode { finished = 0, noMicrophone = 2, missingLanguage = 3 };
}
