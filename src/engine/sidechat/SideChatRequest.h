#pragma once

#include "engine/library/Line.h"
#include "engine/prompts/PromptSet.h"
#include "engine/relay/ModelQuestion.h"

/// What a side chat asks its model: one plain request, without an agent and without tools.
struct SideChatRequest
{
    /// The whole conversation, which ends with the user's question. Only its last 21 lines are sent.
    QList<Line> lines;
    PromptSet prompts;
    ChatModel model = ChatModel::privateAI;
    Effort effort = firstEffort;
    /// From the general chat, and not from a tab beside a project.
    bool standalone = true;

    /// Throws a Problem when the model doesn't have the effort.
    ModelQuestion question() const;

    struct Reply
    {
        QString text;
        /// The model had no room for the end.
        bool isCutOff = false;
    };
    /// What the body of the model's answer says. Throws a Problem when that is no text.
    static Reply reply(const QByteArray &body, ChatModel model);
};
