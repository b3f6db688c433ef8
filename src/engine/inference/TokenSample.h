#pragma once

#include "base/Record.h"

#include <QtGlobal>

#include <optional>

/// The tokens of one reply, as far as the service has counted them.
struct TokenSample
{
    /// Those of the question, including cached ones.
    std::optional<qint64> input = {};
    std::optional<qint64> output = {};
    /// The part of `input` that the service still had from before.
    std::optional<qint64> cached = {};

    bool operator==(const TokenSample &) const = default;
};
BOOST_DESCRIBE_STRUCT(TokenSample, (), (input, output, cached))
