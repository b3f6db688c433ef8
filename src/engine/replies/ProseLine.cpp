#include "engine/replies/ProseLine.h"

#include "engine/replies/linesOf.h"

#include <algorithm>
#include <optional>

using namespace Qt::StringLiterals;

// A bullet, or up to nine digits and their delimiter. Empty when the text begins with neither.
static QStringView listMarker(QStringView text)
{
    const auto isDigit = [](QChar unit) { return unit >= u'0' && unit <= u'9'; };
    const qsizetype digits = std::ranges::find_if_not(text, isDigit) - text.begin();
    const QStringView signs = digits == 0 ? QStringView(u"-*+") : QStringView(u".)");
    return digits <= 9 && digits < text.size() && signs.contains(text[digits]) ? text.first(digits + 1) : QStringView();
}

static std::optional<ProseLine> listItem(QStringView line)
{
    const qsizetype indent = leadingCount(u' ', line);
    const QStringView marker = listMarker(line.sliced(indent));
    const QStringView rest = line.sliced(indent + marker.size());
    if (marker.isEmpty() || rest.size() < 2 || rest.front() != u' ')
        return std::nullopt;
    return ProseLine{ProseLine::Kind::listItem, rest.sliced(leadingCount(u' ', rest)).toString(),
        marker.size() == 1 ? u"•"_s : marker.toString(), int(std::min<qsizetype>(indent, 8))};
}

ProseLine ProseLine::of(const QString &line)
{
    if (line.isEmpty())
        return {Kind::gap};
    const qsizetype hashes = leadingCount(u'#', line);
    if (hashes >= 1 && hashes <= 4 && QStringView(line).sliced(hashes).startsWith(u' '))
        return {Kind::heading, line.sliced(hashes + 1)};
    if (line == u"---" || line == u"***")
        return {Kind::rule};
    if (const std::optional<ProseLine> item = listItem(line))
        return *item;
    if (line.startsWith(u"> ") || line == u">")
        return {Kind::quote, line.sliced(std::min<qsizetype>(line.size(), 2))};
    return {Kind::paragraph, line};
}
