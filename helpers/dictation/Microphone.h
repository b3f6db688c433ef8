#pragma once

#include "platform/Owned.h"
#include "Sound.h"

#include <pulse/pulseaudio.h>

#include <exception>
#include <functional>
#include <string>

/// There is no sound server, it has no microphone, or the microphone has gone.
struct NoMicrophone : std::exception
{
};

/// Records from the default microphone of PulseAudio or PipeWire for as long as it exists. Throws NoMicrophone.
class Microphone
{
public:
    Microphone();

    /// Waits until the server has recorded more, and keeps that.
    void collect();
    /// The oldest sound that was not taken yet, at most `longest`. Waits when there is none.
    Sound take(SoundTime longest);

private:
    void connectToServer();
    std::string defaultSource();
    void record(const std::string &source);
    void waitUntil(const std::function<bool()> &holds);

    Owned<pa_mainloop, pa_mainloop_free> m_loop{pa_mainloop_new()};
    Owned<pa_context, pa_context_unref> m_server;
    Owned<pa_stream, pa_stream_unref> m_stream;
    Sound m_collected;
};
