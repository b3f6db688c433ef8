#include "engine/replies/ReplyBlock.h"

#include "engine/replies/linesOf.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
struct FenceLine
{
    QStringView run;
    QStringView info;
    qsizetype indent;

    static std::optional<FenceLine> of(QStringView line)
    {
        const qsizetype indent = leadingCount(u' ', line);
        const QStringView rest = line.sliced(indent);
        if (!(rest.startsWith(u"```") || rest.startsWith(u"~~~")))
            return std::nullopt;
        const qsizetype length = leadingCount(rest.front(), rest);
        return FenceLine{rest.first(length), rest.sliced(length).trimmed(), indent};
    }

    // With further backticks the line begins with a code span.
    bool opens() const { return run.front() != u'`' || !info.contains(u'`'); }
    bool closes(const FenceLine &opening) const { return run.startsWith(opening.run) && info.isEmpty(); }
    /// The block of code with this opening, or without one the prose.
    bool endsBlock(const std::optional<FenceLine> &opening) const { return opening ? closes(*opening) : opens(); }
};
}

QList<ReplyBlock> ReplyBlock::parse(const QString &text)
{
    const QList<QStringView> lines = linesOf(text);
    QList<ReplyBlock> blocks;
    std::optional<FenceLine> opening;
    qsizetype firstLine = 0;
    const auto addBlock = [&](qsizetype endLine) {
        const QStringView content =
            firstLine < endLine ? QStringView(lines[firstLine].begin(), lines[endLine - 1].end()) : QStringView();
        if (opening)
            blocks.append({.code = Snippet{opening->run.toString(), opening->info.toString(), content.toString()}});
        else if (!content.trimmed().isEmpty())
            blocks.append({.prose = content.trimmed().toString()});
        firstLine = endLine + 1;
    };

    for (qsizetype index = 0; index < lines.size(); ++index) {
        const std::optional<FenceLine> fence = FenceLine::of(lines[index]);
        if (fence && fence->indent <= 3 && fence->endsBlock(opening)) {
            addBlock(index);
            opening = opening ? std::nullopt : fence;
        }
    }
    addBlock(lines.size());
    return blocks;
}

static QString escapedMarkdown(QStringView line)
{
    constexpr QStringView signs = u"\\`*_~[]<>&#+-.)|:";
    QString escaped;
    for (const QChar unit : line) {
        if (signs.contains(unit))
            escaped += u'\\';
        escaped += unit;
    }
    return escaped;
}

QString ReplyBlock::withCodeEscaped(const QString &text)
{
    if (!text.contains("```"_L1) && !text.contains("~~~"_L1))
        return text;
    QStringList lines;
    std::optional<FenceLine> opening;
    for (const QStringView line : linesOf(text)) {
        const std::optional<FenceLine> fence = FenceLine::of(line);
        if (fence && fence->endsBlock(opening))
            opening = opening ? std::nullopt : fence;
        lines.append(opening ? escapedMarkdown(line) : line.toString());
    }
    return lines.join(u'\n');
}

QString ReplyBlock::Snippet::title() const
{
    const QStringView word(info.begin(), std::ranges::find_if(info, [](QChar unit) { return unit.isSpace(); }));
    return word.isEmpty() || word.compare(u"text", Qt::CaseInsensitive) == 0 ? u"Plain text"_s : word.toString();
}

QString ReplyBlock::Snippet::appendedTo(const QString &text) const
{
    const bool isAtLineStart = text.isEmpty() || isLineBreak(text.back());
    return (isAtLineStart ? text : text + u'\n') + fence + info + u'\n' + body + u'\n' + fence + u'\n';
}
