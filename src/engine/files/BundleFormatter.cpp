#include "engine/files/BundleFormatter.h"

#include "base/Timing.h"
#include "platform/ProgramRun.h"
#include "platform/Resources.h"

#include <QFile>

#include <algorithm>
#include <ranges>

static constexpr qsizetype mostInputBytes = 1'048'576;
static constexpr qsizetype mostOutputBytes = 2 * mostInputBytes;
static constexpr qsizetype minifiedLineBytes = 500;

static bool looksMinified(const QByteArray &text)
{
    qsizetype length = 0;
    return std::ranges::any_of(text, [&](char byte) {
        length = byte == '\n' ? 0 : length + 1;
        return length >= minifiedLineBytes;
    });
}

static bool differsOnlyInSpace(const QByteArray &text, const QByteArray &other)
{
    const auto isContent = [](char byte) { return byte != ' ' && (byte < '\t' || byte > '\r'); };
    return std::ranges::equal(text | std::views::filter(isContent), other | std::views::filter(isContent));
}

Task<std::optional<QString>> BundleFormatter::format(QString text, QString extension, std::chrono::milliseconds limit)
{
    const QString kind = extension.toLower();
    const bool isStyle = kind == u"css";
    if (!isStyle && kind != u"js" && kind != u"mjs" && kind != u"cjs")
        co_return std::nullopt;
    const QByteArray input = text.toUtf8();
    if (input.size() > mostInputBytes || !looksMinified(input))
        co_return std::nullopt;

    const QByteArray script = QFile::encodeName(Resources::file(QStringLiteral("formatter/format.js")));
    // The indentation of deeply nested braces grows with the square of their number.
    const Program node{Resources::node, {"--max-old-space-size=512", script, isStyle ? "style" : "script"}};
    ProgramRun run(node, {.input = input, .mostBytes = mostOutputBytes});
    const std::optional<ProgramResult> result = co_await within(limit, run.result());
    if (!result || result->wasCut || !result->end.isSuccess())
        co_return std::nullopt;
    if (result->output == input || !differsOnlyInSpace(input, result->output))
        co_return std::nullopt;
    co_return QString::fromUtf8(result->output);
}
