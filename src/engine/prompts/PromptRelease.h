#pragma once

#include "engine/prompts/PromptSet.h"

#include <optional>

/// A prompt set that was published for programs already in use.
struct PromptRelease
{
    static constexpr qsizetype mostBytes = 65'536;

    PromptSet prompts;
    /// In seconds since 1970. From then on new conversations do without it.
    qint64 expires = 0;

    /// Reads a release as it was published. Returns std::nullopt when the owner of the key has not signed it, or when
    /// it says what no release may say. One that has expired is still read.
    static std::optional<PromptRelease> read(const QByteArray &published, const QByteArray &publicKey, qint64 now);
};
