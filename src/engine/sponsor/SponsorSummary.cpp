/*
 * Sends a message and its reply to an inference worker and lets the result through only when both
 * lines pass mayLeave(). Without a token no worker is started. scriptValue() turns a summary into
 * text for the script of a page.
 */
#include "engine/sponsor/SponsorSummary.h"

#include "base/Characters.h"
#include "base/JsonReader.h"
#include "base/JsonWriter.h"
#include "base/Problem.h"
#include "engine/inference/InferenceWorker.h"
#include "engine/sponsor/SponsorTopic.h"

using namespace Qt::StringLiterals;

static constexpr qsizetype mostCharactersRead = 2'000;
static constexpr qsizetype longestSummaryLine = 160;

static QByteArray summaryRequest(const QString &token, const QString &message, const QString &reply)
{
    const QJsonObject request{{u"token"_s, token}, {u"message"_s, Characters::first(mostCharactersRead, message)},
        {u"reply"_s, Characters::first(mostCharactersRead, reply)}};
    return QJsonDocument(request).toJson(QJsonDocument::Compact) + '\n';
}

static bool mayLeave(const QString &line)
{
    // classify() gives no topic for a text with a sensitive word, so here its result counts as a
    // plain yes or no.
    return !line.isEmpty() && !Characters::areMoreThan(longestSummaryLine, line) && classify(line);
}

Task<std::optional<SponsorSummary>> SponsorSummary::generate(QString token, QString message, QString reply)
{
    if (token.isEmpty())
        co_return std::nullopt;
    const QList<QByteArray> request{summaryRequest(token, message, reply)};
    try {
        InferenceWorker worker(u"ad-summary"_s);
        const auto summary = fromJson<SponsorSummary>(co_await worker.exchange(request));
        if (mayLeave(summary.question) && mayLeave(summary.answer))
            co_return summary;
    } catch (const Problem &) {
    } catch (const JsonError &) {
    }
    co_return std::nullopt;
}

QString SponsorSummary::scriptValue() const
{
    return QString::fromUtf8(toJson(*this)).replace(u'<', u"\\u003c"_s);
}
