#pragma once

#include "engine/relay/Relay.h"
#include "tests/TestWorkspace.h"
#include "tests/workspace/tools/Pending.h"
#include "workspace/tools/Tools.h"

#include <QJsonDocument>

/// A turn on the screen, in which the test calls tools as the agent would.
class ToolTurn : public TestWorkspace
{
public:
    ToolPrompts &prompts = *workspace.tools()->prompts();

    /// False when the agent doesn't get to work.
    [[nodiscard]] bool begin(const QByteArray &steps = "[{'wait': 60000}]")
    {
        send(steps);
        return QTest::qWaitFor([this] { return turn.status() == u"Working"; }, 20'000);
    }

    /// The arguments have ' in place of ".
    Task<QString> call(QString tool, QString arguments)
    {
        const QJsonObject object = QJsonDocument::fromJson(arguments.replace('\'', '"').toUtf8()).object();
        const QJsonObject item = co_await turn.activeRelay()->native.value(tool)(object);
        co_return item["text"].toString();
    }

    /// Title and detail of the card, a line each. Empty when there is none.
    QString card() const
    {
        return prompts.toolPrompt() ? prompts.toolPrompt()->title() + '\n' + prompts.toolPrompt()->detail() : QString();
    }
    void approve() const
    {
        if (prompts.toolPrompt())
            prompts.toolPrompt()->approve();
    }
};
