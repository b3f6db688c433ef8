#pragma once

#include "base/Waiting.h"
#include "engine/inference/ModelService.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTest>

/// Takes every question, and answers only when the test says so.
class FakeModel final : public ModelService
{
public:
    QList<ModelRequest> requests;

    Task<ModelReply> send(ModelRequest request) override
    {
        requests.append(request);
        Exchange exchange;
        m_open.append(&exchange);
        const auto close = qScopeGuard([&] { m_open.removeOne(&exchange); });
        co_await exchange.answered;
        if (exchange.failure)
            throw *exchange.failure;
        co_return exchange.reply;
    }

    /// How many questions wait.
    qsizetype openCount() const { return m_open.size(); }

    /// Answers the oldest question, once there is one.
    void answer(const ModelReply &reply) { end({.reply = reply}); }
    void fail(const QString &sentence) { end({.failure = Problem(sentence)}); }
    void say(const QString &text)
    {
        const QJsonObject choice{{"message", QJsonObject{{"content", text}}}};
        answer({.status = 200, .body = QJsonDocument(QJsonObject{{"choices", QJsonArray{choice}}}).toJson()});
    }

private:
    struct Outcome
    {
        ModelReply reply = {};
        std::optional<Problem> failure = {};
    };
    struct Exchange : Outcome
    {
        Waiting answered;
    };

    void end(const Outcome &outcome)
    {
        if (!QTest::qWaitFor([this] { return !m_open.isEmpty(); }, 20'000))
            qFatal("The model was not asked.");
        Exchange *exchange = m_open.takeFirst();
        static_cast<Outcome &>(*exchange) = outcome;
        exchange->answered.wake();
    }

    QList<Exchange *> m_open;
};
