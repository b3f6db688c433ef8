/*
 * Reads the arguments of a tool call and puts its questions into the prompt queue. Each request
 * carries the call's own valid check, so a question does not outlast the turn that asked it.
 */
#include "workspace/tools/ToolCall.h"

#include "base/Problem.h"
#include "engine/tabs/WebAddress.h"

#include <QJsonArray>

std::optional<QStringList> ToolCall::texts(QStringView name) const
{
    if (!arguments[name].isArray())
        return std::nullopt;
    QStringList texts;
    for (const QJsonValue element : arguments[name].toArray()) {
        // One element of another type rejects the whole list: ["a", 1] gives std::nullopt, whereas
        // [] gives an empty list.
        if (!element.isString())
            return std::nullopt;
        texts.append(element.toString());
    }
    return texts;
}

QUrl ToolCall::url(const QStringList &schemes) const
{
    const QString address = text(u"url");
    const std::optional<QUrl> url = WebAddress::url(address);
    if (!url || !schemes.contains(url->scheme()) || address.contains(u'\n'))
        throw Problem(QStringLiteral("Enter an HTTPS documentation URL or HTTP(S) browser URL."));
    return *url;
}

Task<QString> ToolCall::ask(const ToolPrompt::Content &prompt) const
{
    return prompts->requestTool({.prompt = prompt, .valid = valid});
}

Task<QString> ToolCall::askConsent(const QString &title, const QString &detail) const
{
    // With neither options nor a review, ToolPrompt::kind() makes this a consent request.
    return ask({title, detail});
}

Task<QString> ToolCall::askToAct(const QString &title, const QString &detail) const
{
    return prompts->requestTool({.prompt = {title, detail}, .computerAction = true, .valid = valid});
}
