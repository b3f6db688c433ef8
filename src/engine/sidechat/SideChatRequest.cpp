/*
 * Builds the request that a side chat sends to its model and takes the text out of the answer.
 * question() puts a system message before the last lines of the conversation and packs them into a
 * JSON body. reply() reads the first choice of the answer and throws a Problem when no text is
 * left. ChatModel::privateAI is an exception in both: it gets no words about the effort, and its
 * text is kept as it came.
 */
#include "engine/sidechat/SideChatRequest.h"

#include "base/Problem.h"
#include "engine/relay/replyText.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

using namespace Qt::StringLiterals;

// An odd number: where user and assistant take turns, ten exchanges and the new question make 21
// lines, and the first one sent is the user's.
static constexpr qsizetype mostLines = 21;

// The uncensored model can only be told whether to think at all, so words say how long.
static QString wishForThought(Effort effort)
{
    // Low adds nothing, and every effort other than low and high asks for brief thought. The texts
    // begin with a space because they follow the instructions directly.
    if (effort == Effort::low)
        return {};
    return effort == Effort::high ? u" Think carefully and thoroughly before you answer."_s
                                  : u" Think briefly before you answer."_s;
}

static QString systemMessage(const SideChatRequest &request)
{
    const QString role = request.standalone
                             ? u"You are Brindlark, a helpful general-purpose assistant. You only see this "
                               "conversation. You cannot access local files or run commands."_s
                             : u"You are Brindlark in a separate side chat. Discuss coding questions. You cannot "
                               "inspect or edit files, see other chats or run commands."_s;
    const bool isPrivate = request.model == ChatModel::privateAI;
    return role + u'\n' + request.prompts.instructions({.deepSeek = isPrivate}) +
           (isPrivate ? QString() : wishForThought(request.effort));
}

ModelQuestion SideChatRequest::question() const
{
    QJsonArray messages{QJsonObject{{"role", "system"}, {"content", systemMessage(*this)}}};
    // last() must not be asked for more lines than there are, hence the minimum. The system
    // message comes on top of the 21.
    for (const Line &line : lines.last(std::min(lines.size(), mostLines)))
        messages.append(QJsonObject{{"role", line.user ? "user" : "assistant"}, {"content", QString(line.text)}});
    // Without streaming the answer is one JSON document, as reply() expects.
    const QJsonObject body{
        {"model", QString::fromUtf8(detailsOf(model).id)}, {"messages", messages}, {"stream", false}};
    return modelQuestion(QJsonDocument(body).toJson(QJsonDocument::Compact), effort, model);
}

// A block that is never closed reaches to the end.
static QString withoutReasoning(QStringView text)
{
    constexpr QStringView opening = u"<think>", closing = u"</think>";
    QString kept;
    // "a<think>b</think>c" gives "ac", and "a<think>b" gives "a". A closing tag without an opening
    // one before it stays in the text.
    while (!text.isEmpty()) {
        const qsizetype start = text.indexOf(opening);
        const qsizetype end = start < 0 ? -1 : text.indexOf(closing, start);
        kept += start < 0 ? text : text.first(start);
        text = end < 0 ? QStringView() : text.sliced(end + closing.size());
    }
    return kept;
}

SideChatRequest::Reply SideChatRequest::reply(const QByteArray &body, ChatModel model)
{
    const QJsonDocument answer = QJsonDocument::fromJson(body);
    if (answer.isNull())
        throw Problem(u"The model’s reply is not valid JSON."_s);
    // Missing members give undefined values instead of errors, so JSON of another shape ends up as
    // an empty text and is refused below.
    const QJsonValue choice = answer[u"choices"][0];
    const QString content = choice[u"message"][u"content"].toString();
    const QString text = model == ChatModel::privateAI ? content : withoutReasoning(content).trimmed();
    const bool isCutOff = choice[u"finish_reason"] == u"length"_s;
    // A reply that ran out of room while still thinking has nothing left after the cut. Its finish
    // reason then picks the sentence about the cut instead of the one about an empty reply.
    if (text.isEmpty())
        throw Problem(isCutOff ? cutOffReply : u"The model returned an empty reply. Try again."_s);
    return {text, isCutOff};
}
