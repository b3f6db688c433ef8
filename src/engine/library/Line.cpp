/*
 * Keeps the steps of a reply by the id of their tool call: trackTool() adds one or gives it a
 * detail, and markTool() sets its outcome.
 */
#include "engine/library/Line.h"

#include <algorithm>

const char *textOf(Line::Step::Outcome outcome)
{
    // In the order of the enum, which serves as the index: redirected is 3 and gives "Changes
    // requested".
    constexpr std::array texts{
        "Command denied", "File change denied", "Action denied", "Changes requested", "Tool failed", "Stopped"};
    return texts[std::size_t(outcome)];
}

void Line::trackTool(const QString &id, const QString &title, int offset)
{
    const auto step = std::ranges::find(steps, id, &Step::id);
    if (step == steps.end())
        steps.append({id, offset, title});
    else if (step->title != title)
        step->detail = title;
}

// A denied step stays denied when "failed" follows, but a failed one can still become denied.
// Unknown ids are ignored.
void Line::markTool(const QString &id, Step::Outcome outcome)
{
    const auto step = std::ranges::find(steps, id, &Step::id);
    // A tool that was refused reports a failure as well.
    if (step != steps.end() && !(outcome == Step::Outcome::failed && step->outcome))
        step->outcome = outcome;
}
