/*
 * Turns the token counts since launch into rows of label, value and tooltip. The token counts and
 * the percentage are formatted for the given locale, while the dollar amount keeps one fixed form.
 * With no input counted the list is empty; otherwise it has two rows, and a third as soon as a
 * reply has reported its cached input.
 */
#include "engine/inference/TokenSummary.h"

#include "engine/inference/LocalTokens.h"

#include <unicode/numberformatter.h>

using namespace Qt::StringLiterals;

// Where the sign stands, and with what space, depends on the language. Only ICU knows.
static QString percentage(double share, const QLocale &locale)
{
    namespace number = icu::number;
    UErrorCode status = U_ZERO_ERROR;
    // The percent unit only adds the sign, so the scale has to multiply by a hundred: a share of
    // 0.256 becomes 25.6 and is rounded to 26.
    const icu::UnicodeString text = number::NumberFormatter::withLocale(icu::Locale(locale.name().toUtf8().constData()))
                                        .unit(icu::NoUnit::percent())
                                        .scale(number::Scale::powerOfTen(2))
                                        .precision(number::Precision::integer())
                                        .formatDouble(share, status)
                                        .toString(status);
    return QString::fromUtf16(text.getBuffer(), text.length());
}

// Zero also shows as "< $0.0001". 0.01234 becomes "$0.0123", with a point in every locale.
static QString dollars(double amount)
{
    return amount < 0.0001 ? u"< $0.0001"_s : u'$' + QString::number(amount, 'f', 4);
}

QList<TokenSummaryRow> tokenSummary(const LocalTokens &tokens, const QLocale &locale)
{
    if (tokens.input() < 1)
        return {};
    QList<TokenSummaryRow> rows{
        {u"This computer since launch"_s,
            u"%1 input · %2 output tokens"_s.arg(locale.toString(tokens.input()), locale.toString(tokens.output()))},
        {u"NEAR inference estimate · USD"_s, dollars(tokens.estimatedUSD()),
            u"Verified DeepSeek replies since launch. Uses NEAR’s DeepSeek Flash 1214 list prices. "
            "Unknown cache reads count as fresh input."_s},
    };
    // This also keeps the division below from dividing by zero.
    if (tokens.measured() >= 1) {
        const double share = double(tokens.cached()) / double(tokens.measured());
        rows.append({u"Cached input where reported"_s, percentage(share, locale)});
    }
    return rows;
}
