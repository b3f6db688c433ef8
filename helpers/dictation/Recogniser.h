#pragma once

#include "platform/Owned.h"
#include "Sound.h"

#include <pocketsphinx.h>

#include <exception>
#include <span>
#include <string>

/// The model is not installed, or can't be read.
struct MissingModel : std::exception
{
};

/// Understands one dictation in US English, without capitals and punctuation. A pause ends an utterance, and a long
/// one the dictation. All its times are those of the sound, however fast that is fed.
class Recogniser
{
public:
    /// Loads the model, which takes a second. Throws MissingModel.
    Recogniser();

    /// What comes after the end of the dictation is ignored.
    void hear(std::span<const Sound::value_type> sound);

    /// All utterances so far. The words of the last one can change until its pause.
    std::string words() const;
    bool isFinished() const;

private:
    void decode(std::span<const Sound::value_type> step);
    void endUtterance();
    void tune();
    std::string utterance() const;

    Owned<ps_decoder_t, ps_free> m_decoder;
    /// The utterances that have ended.
    std::string m_settled;
    /// How long the current utterance has lasted. Zero in a pause.
    SoundTime m_spoken{};
    /// Since the end of the last utterance that had words, or since the start.
    SoundTime m_silence{};
    bool m_isTuned = false;
    /// What is decoded again once the decoder is tuned.
    Sound m_beginning;
};
