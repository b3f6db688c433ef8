#include "engine/relay/ModelQuestion.h"

#include "base/JsonMembers.h"
#include "base/Problem.h"

using namespace Qt::StringLiterals;

static QByteArray thinkingMembers(Effort effort, const ChatModelDetails &model)
{
    if (model.hasEffortTiers)
        return R"("reasoning_effort":")" + wireEffort(effort) + '"';
    return R"("chat_template_kwargs":{"enable_thinking":)" + QByteArray(effort == Effort::low ? "false" : "true") + '}';
}

static bool isReplaced(const QByteArray &name, const ChatModelDetails &model)
{
    return name == "model" || name == "reasoning_effort" || (name == "chat_template_kwargs" && !model.hasEffortTiers);
}

ModelQuestion modelQuestion(QByteArray request, Effort effort, ChatModel model)
{
    char *const text = request.data();
    const std::optional<QList<JsonMember>> members = membersOf(request);
    if (!members)
        throw Problem(u"The request to the model is not valid JSON."_s);

    const ChatModelDetails &details = detailsOf(model);
    ModelQuestion question;
    QByteArray wantedModel;
    const qsizetype end = request.lastIndexOf('}');
    bool needsComma = false;
    for (auto member = members->begin(); member != members->end(); ++member) {
        const QByteArray name = textOfJson(member->name);
        if (name == "model")
            wantedModel = textOfJson(member->value);
        question.offersTools |= name == "tools";
        if (name == "stream")
            question.wantsEvents = member->value == "true" || member->value.toByteArray().toDouble() == 1;
        needsComma = !isReplaced(name, details);
        if (needsComma)
            continue;
        // Blanks take the place of what is replaced, with its comma, and ours comes last: so 15 MB stay where they are.
        const qsizetype begin = member->name.data() - text;
        const qsizetype next = member + 1 == members->end() ? end : member[1].name.data() - text;
        std::fill(text + begin, text + next, ' ');
    }
    // The agent always asks for the private model, because it is not told which one the user has chosen.
    const bool isKnown = wantedModel == details.id || wantedModel == detailsOf(ChatModel::privateAI).id;
    if (!isKnown || !details.efforts.contains(effort))
        throw Problem(u"Unsupported model or reasoning effort."_s);

    request.truncate(end);
    request += QByteArray(needsComma ? "," : "") + R"("model":")" + details.id + R"(",)" +
               thinkingMembers(effort, details) + '}';
    question.body = std::move(request);
    if (isHighEffort(details.tier(effort)))
        question.tier = textOf(effort);
    return question;
}
