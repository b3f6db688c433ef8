/*
 * Builds a receipt from the counts of a reply, or nothing when they are out of range.
 */
#include "engine/backend/TokenReceipt.h"

std::optional<TokenReceipt> TokenReceipt::from(
    QUuid id, std::optional<qint64> input, std::optional<qint64> output, std::optional<qint64> cached)
{
    static constexpr qint64 most = 2'000'000;
    // A missing input or output becomes -1, which the range check rejects. Missing cached tokens
    // count as 0, which it accepts.
    const TokenReceipt receipt{id, input.value_or(-1), output.value_or(-1), cached.value_or(0)};
    const bool isPlausible = receipt.input >= 1 && receipt.input <= most && receipt.output >= 0 &&
                             receipt.output <= most && receipt.cached >= 0 && receipt.cached <= receipt.input;
    return isPlausible ? std::optional(receipt) : std::nullopt;
}
