#include "engine/prompts/PromptRelease.h"

#include "base/JsonReader.h"
#include "platform/signedPayload.h"

#include <limits>

namespace {
/// What the payload holds beside the prompt set.
struct Metadata
{
    int schema;
    qint64 issued;
    qint64 expires;
};
BOOST_DESCRIBE_STRUCT(Metadata, (), (schema, issued, expires))
}

static bool isValid(const Metadata &release, qint64 now)
{
    static constexpr qint64 clockTolerance = 300;
    static constexpr qint64 longestLife = 90 * 86'400;
    return release.schema == 1 && release.issued >= 1 && release.issued <= now + clockTolerance &&
           release.expires > release.issued && release.expires - release.issued <= longestLife;
}

// A brace in a prompt is a placeholder that somebody has forgotten to fill in.
static bool isValid(const QString &section)
{
    return section.toUtf8().size() <= 4096 && !section.trimmed().isEmpty() && !section.contains(u'{') &&
           !section.contains(u'}');
}

static bool isValid(const PromptSet &prompts)
{
    return prompts.version >= 1 && prompts.sections.keys() == PromptSet::builtIn().sections.keys() &&
           std::ranges::all_of(prompts.sections, [](const QString &section) { return isValid(section); });
}

std::optional<PromptRelease> PromptRelease::read(const QByteArray &published, const QByteArray &publicKey, qint64 now)
{
    if (published.size() > mostBytes)
        return std::nullopt;
    const std::optional<QByteArray> payload = signedPayload(published, publicKey);
    if (!payload)
        return std::nullopt;
    try {
        const Metadata metadata = fromJson<Metadata>(*payload);
        const PromptSet prompts = fromJson<PromptSet>(*payload);
        if (!isValid(metadata, now) || !isValid(prompts))
            return std::nullopt;
        return PromptRelease{prompts, metadata.expires};
    } catch (const JsonError &) {
        return std::nullopt;
    }
}
