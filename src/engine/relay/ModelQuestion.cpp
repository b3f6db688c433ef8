#include "engine/relay/ModelQuestion.h"

#include "base/Problem.h"
#include "engine/relay/JsonMembers.h"

using namespace Qt::StringLiterals;

static QByteArray thinkingMembers(Effort effort, ChatModel model)
{
    if (model == ChatModel::privateAI)
        return R"("reasoning_effort":")" + wireEffort(effort) + '"';
    return R"("chat_template_kwargs":{"enable_thinking":)" + QByteArray(effort == Effort::low ? "false" : "true") + '}';
}

static bool isReplaced(const QByteArray &name, ChatModel model)
{
    return name == "model" || name == "reasoning_effort" ||
           (name == "chat_template_kwargs" && model == ChatModel::uncensored);
}

ModelQuestion modelQuestion(const QByteArray &request, Effort effort, ChatModel model)
{
    const std::optional<QList<JsonMember>> members = membersOf(request);
    if (!members)
        throw Problem(u"The request to the model is not valid JSON."_s);

    ModelQuestion question;
    QByteArray wantedModel;
    question.body.reserve(request.size() + 200);
    question.body += '{';
    for (const JsonMember &member : *members) {
        const QByteArray name = textOfJson(member.name);
        if (name == "model")
            wantedModel = textOfJson(member.value);
        if (name == "stream")
            question.wantsEvents = member.value == "true" || member.value.toByteArray().toDouble() == 1;
        if (!isReplaced(name, model))
            question.body.append(member.name).append(':').append(member.value).append(',');
    }
    const ChatModelDetails &details = detailsOf(model);
    // The agent always asks for the private model, because it is not told which one the user has chosen.
    const bool isKnown = wantedModel == details.id || wantedModel == detailsOf(ChatModel::privateAI).id;
    if (!isKnown || !details.efforts.contains(effort))
        throw Problem(u"Unsupported model or reasoning effort."_s);
    question.body += R"("model":")" + details.id + R"(",)" + thinkingMembers(effort, model) + '}';

    if (model == ChatModel::privateAI && isHighEffort(effort))
        question.tier = textOf(effort);
    return question;
}
