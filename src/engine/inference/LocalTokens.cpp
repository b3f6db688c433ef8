#include "engine/inference/LocalTokens.h"

// More than a reply can have: the service has counted wrong.
static constexpr qint64 most = 2'000'000;

static bool isPlausible(const std::optional<qint64> &count)
{
    return count && *count >= 0 && *count <= most;
}

void LocalTokens::add(const TokenSample &sample)
{
    if (!isPlausible(sample.input) || !isPlausible(sample.output))
        return;
    m_input += *sample.input;
    m_output += *sample.output;
    if (sample.cached && *sample.cached >= 0 && *sample.cached <= *sample.input) {
        m_measured += *sample.input;
        m_cached += *sample.cached;
    }
    emit changed();
}

double LocalTokens::estimatedUSD() const
{
    return (double(m_input - m_cached) * 0.30 + double(m_cached) * 0.006 + double(m_output) * 1.20) / 1e6;
}
