#include "engine/files/FileSyntax.h"

#include "engine/files/embeddedCode.h"
#include "engine/files/TokenScanner.h"

#include <span>

namespace {
using Ink = CodeSource::Ink;

struct Rule
{
    Ink ink;
    TokenScanner::End (TokenScanner::*match)(qsizetype start);
};

/// Where several rules match, the first wins, not the longest.
using Grammar = std::span<const Rule>;

constexpr std::array<Rule, 8> programming(decltype(Rule::match) comment)
{
    return {{
        {Ink::comment, comment},
        {Ink::string, &TokenScanner::stringOrTemplate},
        {Ink::tag, &TokenScanner::tagName},
        {Ink::keyword, &TokenScanner::keyword},
        {Ink::number, &TokenScanner::number},
        {Ink::type, &TokenScanner::typeName},
        {Ink::function, &TokenScanner::calledName},
        {Ink::property, &TokenScanner::memberName},
    }};
}

constexpr std::array codeRules = programming(&TokenScanner::slashComment);
constexpr std::array scriptRules = programming(&TokenScanner::hashComment);

constexpr Rule styleRules[] = {
    {Ink::comment, &TokenScanner::blockComment},
    {Ink::string, &TokenScanner::string},
    {Ink::number, &TokenScanner::hexColour},
    {Ink::number, &TokenScanner::number},
    {Ink::property, &TokenScanner::styleProperty},
    {Ink::keyword, &TokenScanner::styleKeyword},
    {Ink::function, &TokenScanner::styleFunction},
    {Ink::tag, &TokenScanner::selector},
};

constexpr Rule htmlRules[] = {
    {Ink::comment, &TokenScanner::markupComment},
    {Ink::tag, &TokenScanner::tagName},
    {Ink::property, &TokenScanner::attributeName},
    {Ink::string, &TokenScanner::string},
};

constexpr Rule jsonRules[] = {
    {Ink::property, &TokenScanner::jsonKey},
    {Ink::string, &TokenScanner::string},
    {Ink::keyword, &TokenScanner::jsonLiteral},
    {Ink::number, &TokenScanner::number},
};
}

static bool isAmong(const QString &extension, QStringView extensions)
{
    return extensions.split(u' ').contains(extension);
}

static Grammar grammarOf(const QString &extension)
{
    if (isAmong(extension, u"css scss less"))
        return styleRules;
    if (isAmong(extension, u"html htm xml svg"))
        return htmlRules;
    if (isAmong(extension, u"json ipynb"))
        return jsonRules;
    if (isAmong(extension, u"py sh bash rb zsh yaml yml"))
        return scriptRules;
    if (isAmong(extension, u"swift js jsx mjs cjs ts tsx java kt c cpp h m go rs dart"))
        return codeRules;
    return {};
}

// The rules see nothing outside the part.
static void addRuns(QList<CodeSource::Run> &runs, QStringView text, CodeSource::Span part, Grammar grammar)
{
    const qsizetype length = part.end - part.start;
    TokenScanner scanner(text.sliced(part.start, length));
    for (qsizetype start = 0, next = 0; start < length; start = next) {
        next = start + 1;
        if (!scanner.mayBeginToken(start))
            continue;
        for (const Rule &rule : grammar) {
            if (const TokenScanner::End end = (scanner.*rule.match)(start)) {
                runs.append({{part.start + start, part.start + end}, rule.ink});
                next = end;
                break;
            }
        }
    }
}

QList<CodeSource::Run> FileSyntax::render(QStringView text, const QString &extension)
{
    const QString kind = extension.toLower();
    const Grammar grammar = grammarOf(kind);
    QList<CodeSource::Run> runs;
    if (grammar.empty())
        return runs;
    qsizetype cursor = 0;
    if (isAmong(kind, u"html htm svg")) {
        for (const EmbeddedCode &code : embeddedCode(text)) {
            addRuns(runs, text, {cursor, code.content.start}, grammar);
            addRuns(runs, text, code.content, code.isStyle ? Grammar(styleRules) : Grammar(codeRules));
            cursor = code.content.end;
        }
    }
    addRuns(runs, text, {cursor, text.size()}, grammar);
    return runs;
}
