#pragma once

#include "engine/library/Line.h"

/// A piece of a reply as the transcript shows it: a text, or the tool calls between two texts.
struct ReplySegment
{
    QString message = {};
    QList<Line::Step> calls = {};

    bool operator==(const ReplySegment &) const = default;

    /// Cuts the text where the steps stand. Costs the length of the reply, so a view asks again only after a change.
    static QList<ReplySegment> of(const Line &line);
};

/// What a unit of the text counts in the offset of a step. A reply can be cut in the middle of an emoji, so each half
/// counts two of its four bytes.
constexpr int bytesOf(QChar unit)
{
    return unit < u'\x80' ? 1 : unit < u'\x800' || unit.isSurrogate() ? 2 : 3;
}

/// What was said, without the tool calls: for copying, for searching and for the agent's memory.
QString messageText(const Line &line);

/// What the user reads under a reply that ended with a refusal. Empty for any other.
QString denialLabel(const Line &line);
