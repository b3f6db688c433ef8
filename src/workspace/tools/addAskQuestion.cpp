#include "workspace/tools/ownTools.h"

#include "base/Characters.h"
#include "base/Problem.h"
#include "workspace/tools/TurnTools.h"

using namespace Qt::StringLiterals;

static bool fitsOnCard(const QString &question, const QStringList &options)
{
    const auto fits = [](const QString &text, int most) {
        return !text.isEmpty() && !Characters::areMoreThan(most, text);
    };
    const auto isGood = [&](const QString &option) { return fits(option, 300) && options.count(option) == 1; };
    return fits(question, 1'500) && options.size() <= 6 && std::ranges::all_of(options, isGood);
}

static Task<QJsonObject> askQuestion(ToolCall call)
{
    const ToolPrompt::Content prompt{
        .title = u"Question"_s,
        .detail = call.text(u"question"),
        .options = call.texts(u"options").value_or(QStringList()),
    };
    if (!fitsOnCard(prompt.detail, *prompt.options))
        throw Problem(u"Invalid question or answers."_s);
    co_return NativeTools::textItem(co_await call.ask(prompt));
}

void addAskQuestion(TurnTools &tools)
{
    tools.add(u"ask_question"_s, &askQuestion);
}
