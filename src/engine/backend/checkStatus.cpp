/*
 * Turns an HTTP status into a sentence for the user, thrown as a Problem, and rewords such
 * sentences when they are shown later. rewordedFailure() knows a failure only by its exact text,
 * so a sentence stored before a change of busyProvider would no longer be recognised.
 */
#include "engine/backend/checkStatus.h"

#include "base/Problem.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

static QString sentenceFor(int status, bool hasRetryAfter, std::optional<Effort> effort)
{
    switch (status) {
    case 401:
        return u"Sign in again from the account menu."_s;
    case 402:
        return effort && isHighEffort(*effort)
                   ? u"Not enough free allowance for this effort. Try Medium or sign in "
                     "with Apple or Google for daily usage."_s
                   : u"Free allowance used. Sign in with Apple or Google for daily usage."_s;
    case 413:
        return u"This chat is longer than the model can read. Start a new chat, or give the model a larger context."_s;
    case 429:
        return hasRetryAfter ? u"Too many requests at once. Wait a minute before trying again."_s
                             : u"Usage limit reached. Check Usage for the reset time."_s;
    case 503:
        // A 503 counts as a busy provider only with a Retry-After; without one it reads like 502
        // and 504.
        if (hasRetryAfter)
            return busyProvider;
        [[fallthrough]];
    case 502:
    case 504:
        return u"The AI service is temporarily unavailable. Try again shortly."_s;
    default:
        return u"Brindlark returned HTTP %1."_s.arg(status);
    }
}

void checkStatus(int status, bool hasRetryAfter, std::optional<Effort> effort)
{
    if (status != 200)
        throw Problem(sentenceFor(status, hasRetryAfter, effort));
}

QString rewordedFailure(const QString &sentence, bool isLatest, bool isPaused)
{
    // An older turn gets the past tense whether paused or not. For the latest one, a pause keeps
    // the stored sentence, which passes both tests and doesn't match the pattern below.
    if (sentence == busyProvider && !isLatest)
        return u"DeepSeek was busy."_s;
    if (sentence == busyProvider && !isPaused)
        return u"DeepSeek was busy. You can try again now."_s;
    // The anchors demand the whole sentence: one with 503 is reworded, one with 500 stays.
    static const QRegularExpression gatewayFailure(uR"(\A(Morvikhub|Brindlark) returned HTTP 50[234]\.\z)"_s);
    return gatewayFailure.match(sentence).hasMatch() ? u"The model service is temporarily unavailable."_s : sentence;
}
