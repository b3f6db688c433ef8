#pragma once

#include "base/Record.h"

#include <QList>
#include <QLocale>
#include <QString>

class LocalTokens;

/// One line of what the replies since the start have cost.
struct TokenSummaryRow
{
    QString label;
    QString value;
    /// The tooltip.
    QString help = {};

    bool operator==(const TokenSummaryRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(TokenSummaryRow, (), (label, value, help))

/// Empty before the first reply.
QList<TokenSummaryRow> tokenSummary(const LocalTokens &tokens, const QLocale &locale = {});
