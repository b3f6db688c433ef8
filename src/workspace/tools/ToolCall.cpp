#include "workspace/tools/ToolCall.h"

#include "base/Cell.h"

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

// Characters without a picture could carry a secret in a query, or orders in a task, and the user would agree unaware.
static QString withHiddenMarked(const QString &text)
{
    QString shown;
    for (Cell cell = Cell::at(text, 0, 0); !cell.isEnd(); cell = cell.next(text)) {
        if (cell.kind == Cell::mark && text[cell.offset] != u'\n')
            shown += QChar::ReplacementCharacter;
        else
            shown += QStringView(text).sliced(cell.offset, cell.length);
    }
    return shown;
}

Task<QString> ToolCall::askConsent(const QString &title, const QString &detail) const
{
    return ask({title, withHiddenMarked(detail)});
}
