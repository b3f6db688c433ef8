#include "Recogniser.h"

#include <sphinxbase/cmn.h>
#include <sphinxbase/err.h>

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

static constexpr SoundTime finalSilence = 3s;
static constexpr SoundTime longestFirstSilence = 10s;
// The decoder tells of a pause when that has lasted so long.
static constexpr SoundTime shortestPause = 500ms;
// It is asked for pauses this often, or it could pass over one.
static constexpr SoundTime stepLength = 50ms;
// With one second it is not tuned yet.
static constexpr SoundTime tuningSpeech = 1'500ms;

static ps_decoder_t *newDecoder()
{
    err_set_logfp(nullptr);
    // The later passes gain no word, and would correct an utterance only at its end.
    const Owned<cmd_ln_t, cmd_ln_free_r> settings(cmd_ln_init(nullptr, ps_args(), true, //
        "-hmm", SPEECH_MODELS "/en-us/en-us",                                           //
        "-lm", SPEECH_MODELS "/en-us/en-us.lm.bin",                                     //
        "-dict", SPEECH_MODELS "/en-us/cmudict-en-us.dict",                             //
        "-fwdflat", "no", "-bestpath", "no", nullptr));
    return ps_init(settings.get());
}

static std::string joined(const std::string &first, const std::string &second)
{
    return first.empty() || second.empty() ? first + second : first + ' ' + second;
}

Recogniser::Recogniser() : m_decoder(newDecoder())
{
    if (!m_decoder)
        throw MissingModel();
    ps_start_utt(m_decoder.get());
}

void Recogniser::hear(std::span<const Sound::value_type> sound)
{
    while (!sound.empty() && !isFinished()) {
        const std::size_t count = std::min(sound.size(), std::size_t(stepLength.count()));
        decode(sound.first(count));
        sound = sound.subspan(count);
    }
}

std::string Recogniser::words() const
{
    return joined(m_settled, utterance());
}

bool Recogniser::isFinished() const
{
    return m_spoken == 0s && m_silence >= (m_settled.empty() ? longestFirstSilence : finalSilence);
}

void Recogniser::decode(std::span<const Sound::value_type> step)
{
    if (!m_isTuned)
        m_beginning.insert(m_beginning.end(), step.begin(), step.end());
    ps_process_raw(m_decoder.get(), step.data(), step.size(), false, false);
    m_silence += SoundTime(step.size());

    const bool isSpeaking = ps_get_in_speech(m_decoder.get());
    if (isSpeaking)
        m_spoken += SoundTime(step.size());
    const bool hasPaused = !isSpeaking && m_spoken > 0s;
    if (!m_isTuned && (hasPaused || m_spoken >= tuningSpeech))
        tune();
    else if (hasPaused)
        endUtterance();
}

void Recogniser::endUtterance()
{
    ps_end_utt(m_decoder.get());
    // A noise has no words, and doesn't keep the microphone open.
    if (const std::string last = utterance(); !last.empty()) {
        m_settled = joined(m_settled, last);
        m_silence = shortestPause;
    }
    m_spoken = 0s;
    ps_start_utt(m_decoder.get());
}

// The decoder adapts to the voice and the microphone at the end of an utterance. Until then it gets every third word
// wrong, so the beginning is decoded twice.
void Recogniser::tune()
{
    ps_end_utt(m_decoder.get());
    // It leaves this out for an utterance that ends exactly with one of its frames.
    cmn_live_update(ps_get_feat(m_decoder.get())->cmn_struct);
    // Forgets the level of noise, which it has measured in the middle of a word.
    ps_start_stream(m_decoder.get());
    ps_start_utt(m_decoder.get());
    m_isTuned = true;
    m_spoken = m_silence = 0s;
    hear(std::exchange(m_beginning, {}));
}

std::string Recogniser::utterance() const
{
    const char *words = ps_get_hyp(m_decoder.get(), nullptr);
    return words ? words : "";
}
