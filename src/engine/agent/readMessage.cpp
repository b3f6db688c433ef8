/*
 * Turns one parsed JSON message of the agent into the AgentMessage that fits it. Small accessors
 * look up a key and check its type, and they give std::nullopt or an empty list instead of an
 * error, so the functions below can chain them on whatever arrives. readMessage at the end decides
 * by method and id: a message without a method is an answer, session/update is news, and another
 * method with an id is a request. Nothing is kept between calls.
 */
#include "engine/agent/readMessage.h"

#include "base/Characters.h"
#include "base/JsonReader.h"
#include "platform/Paths.h"

#include <QJsonObject>

using namespace Qt::StringLiterals;
using Json = simdjson::dom::element;

static constexpr int longestActivity = 500, longestProblem = 300;

// A value of another type counts as missing.
static std::optional<Json> at(Json json, std::string_view key)
{
    // A key whose value is null is still found, as an element of type null. stateOf relies on
    // that. The typed accessors below turn it into std::nullopt.
    Json found;
    if (!json.is_object() || json[key].get(found) != simdjson::SUCCESS)
        return std::nullopt;
    return found;
}

static std::optional<QString> textOf(const std::optional<Json> &value)
{
    std::string_view text;
    if (!value || value->get(text) != simdjson::SUCCESS)
        return std::nullopt;
    // Copies the characters, so the text may outlive the parsed document.
    return QString::fromUtf8(text.data(), qsizetype(text.size()));
}

static std::optional<QString> textAt(Json json, std::string_view key)
{
    return textOf(at(json, key));
}

static std::optional<Json> objectAt(Json json, std::string_view key)
{
    const std::optional<Json> found = at(json, key);
    return found && found->is_object() ? found : std::nullopt;
}

static QList<Json> listAt(Json json, std::string_view key)
{
    // The elements are mere references into the parsed document. The list must not outlive it.
    QList<Json> list;
    simdjson::dom::array array;
    if (const std::optional<Json> found = at(json, key); found && found->get(array) == simdjson::SUCCESS) {
        for (const Json element : array)
            list.append(element);
    }
    return list;
}

static std::optional<qint64> numberAt(Json json, std::string_view key)
{
    const std::optional<Json> found = at(json, key);
    std::int64_t number = 0;
    // Only an integer counts: 3 is read, while 3.0 and "3" give std::nullopt. A request with such
    // an id is then treated like one without any.
    if (!found || found->get(number) != simdjson::SUCCESS)
        return std::nullopt;
    return number;
}

// ---- Answers

static AgentMessage answer(Json message, qint64 id)
{
    AgentAnswer answer{.request = id};
    if (const std::optional<Json> error = objectAt(message, "error")) {
        // An error without a usable message gets a general sentence below, so that the problem
        // doesn't stay empty.
        const QString sentence = textAt(*error, "message").value_or(QString());
        // Lines of code follow what the agent could not read of a reply.
        answer.problem = sentence.isEmpty()         ? u"OpenCode request failed."_s
                         : sentence.contains(u'\n') ? u"The agent couldn’t read the model’s reply. Try again."_s
                                                    : Characters::first(longestProblem, sentence);
    }
    if (const std::optional<Json> result = objectAt(message, "result")) {
        answer.session = textAt(*result, "sessionId").value_or(QString());
        // Each option with the id "model" adds an entry, an empty one if its current value is
        // missing or no text.
        for (const Json option : listAt(*result, "configOptions")) {
            if (textAt(option, "id") == u"model"_s)
                answer.models.append(textAt(option, "currentValue").value_or(QString()));
        }
    }
    return answer;
}

// ---- News of the conversation

static ToolInput toolInput(const std::optional<Json> &input)
{
    if (!input)
        return {};
    // Both spellings are accepted, and "filePath" wins if both are there. An empty one wins too,
    // because value_or steps in only for a missing value.
    const auto path = textAt(*input, "filePath"), otherPath = textAt(*input, "filepath");
    const auto pattern = textAt(*input, "pattern"), command = textAt(*input, "command");
    QString activity = pattern.value_or(command.value_or(QString()));
    // A question takes the place of a pattern or command, and its options follow on rows of their
    // own: "Go on?" with "yes" and "no" becomes "Go on?\nyes\nno". An option that is no text adds
    // an empty row. The limit applies to the whole.
    if (const std::optional<QString> question = textAt(*input, "question")) {
        activity = *question;
        for (const Json option : listAt(*input, "options"))
            activity += u'\n' + textOf(option).value_or(QString());
    }
    return {path.value_or(otherPath.value_or(QString())), Characters::first(longestActivity, activity)};
}

static ToolUpdate::State stateOf(Json update)
{
    const std::optional<QString> status = textAt(update, "status");
    // A missing or unknown status counts as running, since std::nullopt equals neither word.
    if (status != u"completed"_s)
        return status == u"failed"_s ? ToolUpdate::State::failed : ToolUpdate::State::running;
    // A command is completed however it has ended. One that took too long has null for its exit status.
    const std::optional<Json> output = objectAt(update, "rawOutput");
    const std::optional<Json> details = output ? objectAt(*output, "metadata") : std::nullopt;
    // The presence of the key decides, not its value. With null, at() finds it but numberAt()
    // gives std::nullopt, which differs from 0, so the command has failed. An exit status of 0
    // gives completed, 1 gives failed.
    const bool isCommand = details && at(*details, "exit");
    // The agent calls this in place of a tool that is unknown or whose arguments can't be read.
    const bool isNoTool = !isCommand && textAt(update, "title") == u"Invalid Tool"_s;
    return isNoTool || (isCommand && numberAt(*details, "exit") != 0) ? ToolUpdate::State::failed
                                                                      : ToolUpdate::State::completed;
}

static ToolUpdate toolUpdate(Json update, bool isFirst)
{
    const std::optional<Json> input = objectAt(update, "rawInput");
    const bool hasCommand = input && textAt(*input, "command");

    ToolUpdate tool;
    tool.callID = textAt(update, "toolCallId").value_or(QString());
    tool.isFirst = isFirst;
    tool.title = textAt(update, "title").value_or(QString());
    tool.input = toolInput(input);
    tool.state = stateOf(update);
    if (const std::optional<Json> output = objectAt(update, "rawOutput"))
        tool.problem = textAt(*output, "error").value_or(QString());
    // Any one of these signs is enough here, but the folder below is set only when the input holds
    // the command itself.
    tool.isCommand = textAt(update, "kind") == u"execute"_s || tool.title == u"bash"_s || hasCommand;
    // The first news of a command names the project, wherever it will run.
    const QList<Json> locations = listAt(update, "locations");
    // Only the first location counts. Otherwise the folder stays empty.
    if (hasCommand && !isFirst && !locations.isEmpty())
        tool.commandFolder = textAt(locations[0], "path").value_or(QString());
    // A link could lead to another folder once the command is always allowed.
    if (!tool.commandFolder.isEmpty())
        tool.commandFolder = Paths::canonical(tool.commandFolder);
    return tool;
}

static AgentMessage news(Json update)
{
    const std::optional<QString> kind = textAt(update, "sessionUpdate");
    if (kind == u"agent_message_chunk"_s) {
        const std::optional<Json> content = objectAt(update, "content");
        const std::optional<QString> piece = content ? textAt(*content, "text") : std::nullopt;
        // A chunk without text still gives a SignOfLife, and so does a kind of update that is not
        // named here.
        return piece ? AgentMessage(AgentText{*piece, textAt(update, "messageId").value_or(QString())}) : SignOfLife();
    }
    if (kind == u"tool_call"_s || kind == u"tool_call_update"_s)
        return toolUpdate(update, kind == u"tool_call"_s);
    return SignOfLife();
}

// ---- Requests

static QString optionFor(const QList<Json> &options, const char *kind)
{
    // The first option of this kind decides, even if it has no id. The result is empty then, as it
    // is when no option is of this kind.
    for (const Json option : options) {
        if (textAt(option, "kind") == QLatin1String(kind))
            return textAt(option, "optionId").value_or(QString());
    }
    return {};
}

static AgentMessage permissionRequest(Json message, qint64 id, const QString &folder)
{
    const std::optional<Json> parameters = objectAt(message, "params");
    PermissionRequest request;
    // Set before the parameters are looked at, so that a request without them still carries the
    // number that a reply needs.
    request.approval.id = id;
    if (!parameters)
        return request;
    QJsonObject toolCall;
    if (const std::optional<Json> found = objectAt(*parameters, "toolCall"))
        JsonReader::read(*found, toolCall);
    // From here on the approval is made anew as a whole, which is why the id is passed again.
    const QList<Json> options = listAt(*parameters, "options");
    request.session = textAt(*parameters, "sessionId").value_or(QString());
    // Never what allows it "always": that covers commands that nobody has seen.
    request.approval =
        Approval::make(id, toolCall, folder, optionFor(options, "allow_once"), optionFor(options, "reject_once"));
    return request;
}

static AgentMessage writeRequest(Json message, qint64 id)
{
    WriteRequest request{.id = id};
    if (const std::optional<Json> parameters = objectAt(message, "params")) {
        // Without content the path stays empty too. Otherwise a missing content would look like
        // the wish to empty the file. An empty string is content, and keeps its path.
        const std::optional<QString> content = textAt(*parameters, "content");
        request.session = textAt(*parameters, "sessionId").value_or(QString());
        request.path = content ? textAt(*parameters, "path").value_or(QString()) : QString();
        request.content = content.value_or(QString());
    }
    return request;
}

// Both sides number their own requests, so a number alone does not make an answer: a method makes a request.
std::optional<AgentMessage> readMessage(Json message, const QString &folder)
{
    const std::optional<QString> method = textAt(message, "method");
    const std::optional<qint64> id = numberAt(message, "id");
    // -1 stands for an answer without a usable number.
    if (!method)
        return answer(message, id.value_or(-1));
    const std::optional<Json> parameters = objectAt(message, "params");
    const std::optional<Json> update = parameters ? objectAt(*parameters, "update") : std::nullopt;
    // An update that is missing or no object falls through to the checks below, like a method that
    // is unknown.
    if (method == u"session/update"_s && update)
        return news(*update);
    // Without an id nobody waits for a reply, so other notifications end here.
    if (!id)
        return std::nullopt;
    if (method == u"session/request_permission"_s)
        return permissionRequest(message, *id, folder);
    if (method == u"fs/write_text_file"_s)
        return writeRequest(message, *id);
    // The id is kept so that even a request we don't know can be replied to.
    return UnknownRequest{*id};
}
