#include "workspace/tools/ToolCall.h"

#include <QJsonArray>

std::optional<QStringList> ToolCall::texts(QStringView name) const
{
    if (!arguments[name].isArray())
        return std::nullopt;
    QStringList texts;
    for (const QJsonValue element : arguments[name].toArray()) {
        if (!element.isString())
            return std::nullopt;
        texts.append(element.toString());
    }
    return texts;
}

Task<QString> ToolCall::ask(const ToolPrompt::Content &prompt) const
{
    return prompts->requestTool({.prompt = prompt, .valid = valid});
}
