/*
 * Colours a text by searching it with one large regular expression per language. A Grammar joins
 * its rules into alternatives and tells from the group that matched which ink a token gets.
 * render() picks the grammar by extension. For html it first finds the contents of script and
 * style elements and gives them to code and style, while what lies between goes to html. The runs
 * come out in the order of the text.
 */
#pragma once

#include "base/CodeSource.h"

#include <QRegularExpression>

/// The languages of FileSyntax as regular expressions. They are easier to check by eye than the scanners, and much too
/// slow on some texts.
namespace SyntaxPatterns {
using Ink = CodeSource::Ink;

struct Grammar
{
    // Alternatives are tried from the left, so the earlier rule wins where two match at the same
    // place. The number of the group is the number of the rule, so a pattern must not hold a
    // capturing group of its own, only (?:…).
    Grammar(std::initializer_list<std::pair<Ink, QString>> rules)
    {
        QStringList groups;
        for (const auto &[ink, pattern] : rules) {
            inks.append(ink);
            groups.append('(' + pattern + ')');
        }
        scanner = QRegularExpression(groups.join('|'), QRegularExpression::UseUnicodePropertiesOption);
    }

    // The part is cut out first, so lookbehinds and word boundaries do not see what stands before
    // it. Matches are counted from the beginning of the part and need start added.
    void addRuns(QList<CodeSource::Run> &runs, const QString &text, qsizetype start, qsizetype end) const
    {
        for (const QRegularExpressionMatch &match : scanner.globalMatch(text.sliced(start, end - start)))
            runs.append({{start + match.capturedStart(), start + match.capturedEnd()}, inkOf(match)});
    }

    Ink inkOf(const QRegularExpressionMatch &match) const { return inks[match.lastCapturedIndex() - 1]; }

    QRegularExpression scanner;
    QList<Ink> inks;
};

// The possessive *+ gives nothing back once it has matched. A string that meets an unescaped line
// break or the end of the text before its closing quote is no match.
inline const QString quoted = R"re("(?:\\[\s\S]|[^"\\\n\r])*+"|'(?:\\[\s\S]|[^'\\\n\r])*+')re";
inline const QString number =
    R"(\b(?:0[xX][0-9A-Fa-f_]+|[0-9_]+(?:\.[0-9]+)?(?:[eE][-+]?\d+)?)(?:px|em|rem|vh|vw|ms|s)?\b)";
inline const QString tag = R"((?<=<)[\w:-]+|(?<=</)[\w:-]+)";
inline const QString blockComment = R"(/\*[\s\S]*?(?:\*/|\z))";
inline const QString keywords =
    "abstract|actor|as|async|await|break|case|catch|class|const|continue|def|default|defer|do|else|enum|export|extends|"
    "extension|false|final|finally|for|from|func|function|guard|if|implements|import|in|init|instanceof|interface|is|"
    "let|mutating|new|nil|not|null|of|override|private|protected|protocol|public|return|self|static|struct|super|"
    "switch|this|throw|throws|true|try|type|typealias|typeof|undefined|var|void|while|with|yield";

inline Grammar programming(const QString &comment)
{
    return {
        {Ink::comment, comment},
        {Ink::string, quoted + R"(|`(?:\\[\s\S]|[^`\\])*+`)"},
        {Ink::tag, tag},
        {Ink::keyword, R"(\b(?:)" + keywords + R"()\b)"},
        {Ink::number, number},
        {Ink::type, R"(\b(?:[A-Z][\w$]*|string|boolean|number|any|unknown)\b)"},
        {Ink::function, R"((?<![\w$])[\w$]+(?=\())"},
        {Ink::property, R"((?<=\.)[\w$]+|(?<![\w$])[\w$]+(?=:))"},
    };
}

inline const Grammar code = programming(R"(//[^\n\r]*|)" + blockComment);
inline const Grammar script = programming(R"(#[^\n\r]*)");
inline const Grammar style{
    {Ink::comment, blockComment},
    {Ink::string, quoted},
    {Ink::number, R"(#[\da-fA-F]{3,8}\b|)" + number},
    {Ink::property, R"((?<![-\w])[-\w]+(?=\s*:))"},
    {Ink::keyword, R"(@[\w-]+|!important\b)"},
    {Ink::function, R"((?<![\w-])[\w-]+(?=\())"},
    {Ink::tag, R"([.#][\w-]+)"},
};
inline const Grammar html{
    {Ink::comment, R"(<!--[\s\S]*?(?:-->|\z))"},
    {Ink::tag, tag},
    {Ink::property, R"((?<![\w:-])[\w:-]+(?=\s*=))"},
    {Ink::string, quoted},
};
// A string before a colon has to be tried as a property first, or the next rule would take it.
inline const Grammar json{
    {Ink::property, "(?:" + quoted + R"()(?=\s*:))"},
    {Ink::string, quoted},
    {Ink::keyword, R"(\b(?:true|false|null)\b)"},
    {Ink::number, number},
};
// A comment matches without group 1, which hides the elements inside it. Quoted attribute values
// are passed over whole, so a ">" in them does not end the tag.
inline const QRegularExpression embedded(
    R"re(<!--.*?(?:-->|\z)|<(script|style)\b(?:[^>"']|"[^"]*"|'[^']*')*>(.*?)</\1\s*>)re",
    QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption |
        QRegularExpression::UseUnicodePropertiesOption);

/// For js, py, css, json, xml and html.
inline QList<CodeSource::Run> render(const QString &text, const QString &extension)
{
    const QHash<QString, const Grammar *> grammars{
        {"js", &code}, {"py", &script}, {"css", &style}, {"json", &json}, {"xml", &html}, {"html", &html}};
    QList<CodeSource::Run> runs;
    qsizetype cursor = 0;
    for (const QRegularExpressionMatch &match : embedded.globalMatch(extension == "html" ? text : QString())) {
        if (!match.hasCaptured(1))
            continue;
        // In "<b><script>if</script>" html gets 0 to 11, code gets 11 to 13, and html the rest
        // from 13, so both script tags stay with html.
        html.addRuns(runs, text, cursor, match.capturedStart(2));
        cursor = match.capturedEnd(2);
        (match.captured(1).toLower() == "style" ? style : code).addRuns(runs, text, match.capturedStart(2), cursor);
    }
    grammars[extension]->addRuns(runs, text, cursor, text.size());
    return runs;
}
}
