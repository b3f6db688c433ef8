#pragma once

#include "base/Record.h"

#include <QUuid>

#include <optional>

/// The tokens that the account owes for one reply.
struct TokenReceipt
{
    /// The backend has seen the same one on the request.
    QUuid id;
    qint64 input = 0;
    qint64 output = 0;
    /// The part of `input` that the model service still had from before.
    qint64 cached = 0;

    /// Returns std::nullopt when the counts can't be those of a reply.
    static std::optional<TokenReceipt> from(
        QUuid id, std::optional<qint64> input, std::optional<qint64> output, std::optional<qint64> cached);
};
BOOST_DESCRIBE_STRUCT(TokenReceipt, (), (id, input, output, cached))
