#include "Microphone.h"

#include <algorithm>

using namespace std::chrono_literals;

// A headset takes some seconds to turn its microphone on.
static constexpr auto longestWait = 10s;
// Left to itself the server hands over two seconds at a time.
static constexpr SoundTime fragment = 50ms;

Microphone::Microphone()
{
    connectToServer();
    record(defaultSource());
}

void Microphone::connectToServer()
{
    m_server.reset(pa_context_new(pa_mainloop_get_api(m_loop.get()), "Brindlark"));
    if (!m_server || pa_context_connect(m_server.get(), nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr) < 0)
        throw NoMicrophone();
    waitUntil([this] { return pa_context_get_state(m_server.get()) == PA_CONTEXT_READY; });
}

std::string Microphone::defaultSource()
{
    std::string name;
    const auto takeName = [](pa_context *, const pa_source_info *source, int, void *name) {
        // Without a microphone the default source is what the loudspeakers play.
        if (source && source->monitor_of_sink == PA_INVALID_INDEX)
            *static_cast<std::string *>(name) = source->name;
    };
    const Owned<pa_operation, pa_operation_unref> question(
        pa_context_get_source_info_by_name(m_server.get(), "@DEFAULT_SOURCE@", takeName, &name));
    waitUntil([&] { return !question || pa_operation_get_state(question.get()) != PA_OPERATION_RUNNING; });
    if (name.empty())
        throw NoMicrophone();
    return name;
}

void Microphone::record(const std::string &source)
{
    const pa_sample_spec format{PA_SAMPLE_S16NE, sampleRate, 1};
    const auto byServer = std::uint32_t(-1);
    const pa_buffer_attr buffer{byServer, byServer, byServer, byServer, fragment.count() * sizeof(Sound::value_type)};
    // When the microphone is unplugged, the server would move the stream on to the loudspeakers.
    const auto flags = pa_stream_flags_t(PA_STREAM_ADJUST_LATENCY | PA_STREAM_DONT_MOVE);
    m_stream.reset(pa_stream_new(m_server.get(), "Dictation", &format, nullptr));
    if (!m_stream || pa_stream_connect_record(m_stream.get(), source.c_str(), &buffer, flags) < 0)
        throw NoMicrophone();
    waitUntil([this] { return pa_stream_get_state(m_stream.get()) == PA_STREAM_READY; });
}

void Microphone::collect()
{
    waitUntil([this] { return pa_stream_readable_size(m_stream.get()) > 0; });
    const void *piece = nullptr;
    std::size_t size = 0;
    while (pa_stream_peek(m_stream.get(), &piece, &size) == 0 && size > 0) {
        // Null for a gap in the recording.
        if (const auto *samples = static_cast<const Sound::value_type *>(piece))
            m_collected.insert(m_collected.end(), samples, samples + size / sizeof *samples);
        pa_stream_drop(m_stream.get());
    }
}

Sound Microphone::take(SoundTime longest)
{
    if (m_collected.empty())
        collect();
    const auto end = m_collected.begin() + std::min(longest.count(), std::ssize(m_collected));
    const Sound oldest(m_collected.begin(), end);
    m_collected.erase(m_collected.begin(), end);
    return oldest;
}

void Microphone::waitUntil(const std::function<bool()> &holds)
{
    using Clock = std::chrono::steady_clock;
    const Clock::time_point deadline = Clock::now() + longestWait;
    for (;;) {
        if (!PA_CONTEXT_IS_GOOD(pa_context_get_state(m_server.get())) ||
            (m_stream && !PA_STREAM_IS_GOOD(pa_stream_get_state(m_stream.get()))))
            throw NoMicrophone();
        if (holds())
            return;
        const auto left = std::chrono::duration_cast<std::chrono::microseconds>(deadline - Clock::now());
        if (left <= 0us || pa_mainloop_prepare(m_loop.get(), int(left.count())) < 0 ||
            pa_mainloop_poll(m_loop.get()) < 0 || pa_mainloop_dispatch(m_loop.get()) < 0)
            throw NoMicrophone();
    }
}
