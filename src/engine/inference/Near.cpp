#include "engine/inference/Near.h"

#include "base/inBackground.h"
#include "base/JsonMembers.h"
#include "base/JsonReader.h"
#include "base/JsonWriter.h"
#include "base/Problem.h"
#include "engine/backend/Backend.h"
#include "engine/inference/LocalTokens.h"
#include "platform/Crypto.h"

#include <QDateTime>

using namespace Qt::StringLiterals;

namespace {
/// What the worker is told beside the request itself.
struct Envelope
{
    QUuid meter;
    QString token;
    QByteArray salt;
    QString device;
    QByteArray launch;
    QUuid visit;
    bool scheduled;
    std::optional<QString> tier;
};
BOOST_DESCRIBE_STRUCT(Envelope, (), (meter, token, salt, device, launch, visit, scheduled, tier))

/// The worker's answer, without the text of the reply.
struct Verdict
{
    int status;
    std::optional<QString> retry;
    /// The check that has failed.
    std::optional<QString> stage;
    std::optional<TokenSample> usage;
};
BOOST_DESCRIBE_STRUCT(Verdict, (), (status, retry, stage, usage))
}

// The service keeps what it has read for the next request with the same salt. So nobody learns from its speed what
// another account, or another chat, has said.
static QByteArray saltFor(const QString &token, const QUuid &chat)
{
    return Crypto::hmacSha256(token.toUtf8(), "morvik-cache-v1:" + chat.toByteArray(QUuid::WithoutBraces).toUpper());
}

// Ties the requests of one day and one run of the program together, and no others.
static QByteArray launchKey()
{
    static const QByteArray launch = QUuid::createUuid().toByteArray(QUuid::WithoutBraces).toUpper();
    const qint64 day = QDateTime::currentSecsSinceEpoch() / 86'400;
    return Crypto::sha256(launch + '-' + QByteArray::number(day));
}

// A line break can only stand between the values of a JSON text, where a space does as well.
static QByteArray onOneLine(QByteArray json)
{
    return json.contains('\n') ? json.replace('\n', ' ') : json;
}

static QString sentenceFor(const std::optional<QString> &stage)
{
    if (stage == u"collateral")
        return u"Hardware verification data is temporarily unavailable. Your message wasn’t sent. Try again shortly."_s;
    if (stage == u"attestation")
        return u"Couldn’t verify NEAR hardware. Your message wasn’t sent."_s;
    if (stage == u"signature")
        return u"Couldn’t verify NEAR’s reply signature. The reply was discarded."_s;
    return u"NEAR AI didn’t return a complete verified reply. Try again."_s;
}

static std::pair<Verdict, QByteArray> readAnswer(QByteArray line)
{
    try {
        const QList<JsonMember> members = membersOf(line).value();
        QByteArray verdict, text;
        for (const JsonMember &member : members) {
            // Apart from the others, because it can be large.
            if (member.name == "\"data\"")
                text = textOfJson(member.value);
            else
                verdict.append(verdict.isEmpty() ? '{' : ',').append(member.name).append(':').append(member.value);
        }
        return {fromJson<Verdict>(verdict + '}'), text};
    } catch (const std::exception &) {
        throw Problem(sentenceFor({}));
    }
}

Near::Near(Backend &backend, LocalTokens &tokens) : m_backend(backend), m_tokens(tokens) {}

std::unique_ptr<InferenceWorker> Near::takeWorker()
{
    if (m_idle && m_idle->isRunning())
        return std::move(m_idle);
    return std::make_unique<InferenceWorker>(u"near"_s);
}

Task<ModelReply> Near::send(ModelRequest request)
{
    if (request.token.isEmpty() || request.body.isEmpty())
        throw Problem(u"Missing chat credentials."_s);
    const Envelope envelope{QUuid::createUuid(), request.token, saltFor(request.token, request.chat),
        m_backend.installation(), launchKey(), thisLaunch(), request.scheduled,
        request.tier.isEmpty() ? std::nullopt : std::optional(QString::fromLatin1(request.tier))};
    QList<QByteArray> line{toJson(envelope).chopped(1) + ",\"body\":"};
    line.append(co_await inBackground(&onOneLine, std::move(request.body)));
    line.append("}\n");

    std::unique_ptr<InferenceWorker> worker = takeWorker();
    QByteArray answer = co_await worker->exchange(std::move(line));
    auto [verdict, body] = co_await inBackground(&readAnswer, std::move(answer));
    if (verdict.status < 1)
        throw Problem(sentenceFor(verdict.stage));
    if (verdict.status == 200 && verdict.usage) {
        const TokenSample &used = *verdict.usage;
        m_tokens.add(used);
        // The backend counts a reply before the user has it.
        if (const auto receipt = TokenReceipt::from(envelope.meter, used.input, used.output, used.cached))
            co_await m_backend.settle(*receipt, request.token);
    }
    m_idle = std::move(worker);
    co_return ModelReply{verdict.status, verdict.retry, std::move(body)};
}
