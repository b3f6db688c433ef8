// Prints what is said into the microphone. It is a program of its own so that the microphone is closed for certain when
// it ends, and its 100 MB are free again. Sound stays in its memory.

#include "engine/dictation/SpeechProtocol.h"
#include "Microphone.h"
#include "Recogniser.h"

#include <sys/prctl.h>
#include <sys/resource.h>

#include <csignal>
#include <future>
#include <iostream>

using namespace std::chrono_literals;

static void dictate()
{
    Microphone microphone;
    // The user speaks right after the press.
    std::future<Recogniser> loading = std::async(std::launch::async, [] { return Recogniser(); });
    while (loading.wait_for(0s) != std::future_status::ready)
        microphone.collect();

    Recogniser recogniser = loading.get();
    std::string printed;
    while (!recogniser.isFinished()) {
        // In short pieces, so that words appear also while it is catching up.
        recogniser.hear(microphone.take(250ms));
        if (const std::string words = recogniser.words(); !words.empty() && words != printed) {
            std::cout << words << std::endl;
            printed = words;
        }
    }
}

int main()
{
    // An application that has crashed must not leave the microphone open.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    // A core file would hold the sound.
    const rlimit noCore{0, 0};
    setrlimit(RLIMIT_CORE, &noCore);
    try {
        dictate();
        return SpeechProtocol::finished;
    } catch (const NoMicrophone &) {
        return SpeechProtocol::noMicrophone;
    } catch (const MissingModel &) {
        return SpeechProtocol::missingLanguage;
    }
}
