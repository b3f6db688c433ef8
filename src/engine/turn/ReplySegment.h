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

/// What was said, without the tool calls: for copying, for searching and for the agent's memory.
QString messageText(const Line &line);

/// What the user reads under a reply that ended with a refusal. Empty for any other.
QString denialLabel(const Line &line);
