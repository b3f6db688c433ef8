#include "engine/turn/TurnActivity.h"

#include <QLocale>

#include <algorithm>
#include <ranges>

using namespace Qt::StringLiterals;
using Outcome = Line::Step::Outcome;

static const QString waitingForApproval = u"Waiting for approval"_s;
static const QString runningCommand = u"Running a command"_s;

namespace {
enum class Phase { inspect, edit, command, denied };
}

static std::optional<Phase> phaseOf(const QString &action)
{
    const Line::Step step{.id = {}, .title = action.simplified()};
    switch (ToolStep::group(step)) {
    case ToolStep::Group::read:
        return Phase::inspect;
    case ToolStep::Group::edit:
        return Phase::edit;
    case ToolStep::Group::command:
        return Phase::command;
    case ToolStep::Group::plan:
    case ToolStep::Group::other:
        break;
    }
    return ToolStep::toolName(step) == u"denied"_s ? std::optional(Phase::denied) : std::nullopt;
}

QString TurnActivity::liveTitle(const QString &status, const QStringList &actions)
{
    if (actions.isEmpty() || actions.last() != status)
        return status;
    if (const QString own = ToolStep::ownToolCaption({.id = {}, .title = status}, true); !own.isEmpty())
        return own;
    static const QStringList titles{u"Reviewing the project"_s, u"Making changes"_s, runningCommand, u"Working"_s};
    for (const QString &action : actions | std::views::reverse) {
        if (const std::optional<Phase> phase = phaseOf(action))
            return titles[int(*phase)];
    }
    return u"Working"_s;
}

static QString summaryOfOutcomes(qsizetype stepCount, const QList<Outcome> &outcomes)
{
    const bool areAlike = outcomes.count(outcomes.first()) == outcomes.size();
    if (areAlike && outcomes.size() == stepCount)
        return QString::fromUtf8(textOf(outcomes.first()));
    static const QHash<Outcome, QString> words{
        {Outcome::stopped, u"stopped"_s}, {Outcome::failed, u"failed"_s}, {Outcome::redirected, u"redirected"_s}};
    const QString word = areAlike ? words.value(outcomes.first(), u"denied"_s) : u"incomplete"_s;
    return u"%1 calls · %2 %3"_s.arg(stepCount).arg(outcomes.size()).arg(word);
}

QString TurnActivity::summary(const QList<Line::Step> &steps)
{
    QList<Outcome> outcomes;
    for (const Line::Step &step : steps) {
        if (step.outcome)
            outcomes.append(*step.outcome);
    }
    if (!outcomes.isEmpty())
        return summaryOfOutcomes(steps.size(), outcomes);

    static const QStringList phrases{u"reviewed project"_s, u"edited files"_s, u"ran commands"_s, u"action denied"_s};
    QStringList done;
    for (const Line::Step &step : steps) {
        if (const std::optional<Phase> phase = phaseOf(step.title))
            done.append(phrases[int(*phase)]);
    }
    done.removeDuplicates();
    if (done.isEmpty())
        return steps.size() == 1 ? steps.first().title : u"Project activity"_s;
    done.first().front() = done.first().front().toUpper();
    return QLocale(QLocale::English).createSeparatedList(done);
}

static bool isUnfinished(const Line::Step &step)
{
    return !step.finished && !step.outcome;
}

// Null when none of its commands runs.
static const Line::Step *latestCommand(const TurnActivity &activity)
{
    for (const Line::Step &step : activity.steps | std::views::reverse) {
        if (activity.runningCommands.contains(step.id) && !activity.pending.contains(step.id) && isUnfinished(step))
            return &step;
    }
    return nullptr;
}

static QString titleOfOnly(const Line::Step &step)
{
    switch (ToolStep::group(step)) {
    case ToolStep::Group::read:
        return u"Reviewed project"_s;
    case ToolStep::Group::edit:
        return u"Edited files"_s;
    case ToolStep::Group::command:
        return u"Ran commands"_s;
    case ToolStep::Group::plan:
        return u"Updated plan"_s;
    case ToolStep::Group::other:
        break;
    }
    const QString own = ToolStep::ownToolCaption(step, false);
    return own.isEmpty() ? TurnActivity::summary({step}) : own;
}

static QString titleOfRun(const TurnActivity &activity)
{
    const QList<Line::Step> &steps = activity.steps;
    if (std::ranges::any_of(steps, [&](const Line::Step &step) { return activity.pending.contains(step.id); }))
        return waitingForApproval;
    if (!activity.special.isEmpty())
        return activity.special;
    if (latestCommand(activity))
        return runningCommand;
    if (std::ranges::any_of(steps, [](const Line::Step &step) { return step.outcome.has_value(); }))
        return TurnActivity::summary(steps);
    if (!activity.live.isEmpty())
        return activity.live;
    return steps.size() == 1 ? titleOfOnly(steps.first()) : u"%1 steps"_s.arg(steps.size());
}

ActivityHeading TurnActivity::heading() const
{
    const QString title = titleOfRun(*this);
    return {
        .title = title,
        .group = steps.size() == 1 ? std::optional(ToolStep::group(steps.first())) : std::nullopt,
        .isWorking = (!live.isEmpty() && title == live) || (title == runningCommand && latestCommand(*this)),
    };
}

// A command runs only once the agent has said so. Of any other step we know only that it has no result yet.
static bool isStepRunning(const Line::Step &step, const TurnActivity &activity)
{
    if (activity.pending.contains(step.id))
        return true;
    // A tool of ours that waits for the user's consent must not read as done.
    const bool asksUser = !activity.special.isEmpty() && ToolStep::group(step) == ToolStep::Group::other;
    const bool mayRun = asksUser || activity.runningCommands.contains(step.id) ||
                        (!activity.live.isEmpty() && ToolStep::group(step) != ToolStep::Group::command);
    return mayRun && isUnfinished(step);
}

static std::pair<ActivityStep::State, QString> statusOf(const Line::Step &step, bool isWaiting)
{
    using enum ActivityStep::State;
    if (step.outcome)
        return {step.outcome == Outcome::failed ? failed : plain, QString::fromUtf8(textOf(*step.outcome))};
    if (isWaiting)
        return {waiting, waitingForApproval};
    if (step.finished && step.additions && step.deletions)
        return {plain, u"+%1 -%2"_s.arg(*step.additions).arg(*step.deletions)};
    return {plain, {}};
}

static QString tipOf(const Line::Step &step)
{
    for (const QString &text : {step.activity, ToolStep::filePath(step), step.detail}) {
        if (!text.isEmpty())
            return text;
    }
    // The title of a tool of ours is only its name for the agent.
    return ToolStep::ownToolCaption(step, false).isEmpty() ? step.title : QString();
}

QList<ActivityStep> TurnActivity::rows() const
{
    const Line::Step *highlighted = latestCommand(*this);
    QList<ActivityStep> rows;
    for (const Line::Step &step : steps) {
        const auto [state, status] = statusOf(step, pending.contains(step.id));
        rows.append({
            .group = ToolStep::group(step),
            .reads = ToolStep::toolName(step) == u"read"_s,
            .caption = ToolStep::caption(step, isStepRunning(step, *this)),
            .file = ToolStep::filePath(step),
            .status = status,
            .state = state,
            .tip = tipOf(step),
            .isHighlighted = &step == highlighted,
        });
    }
    return rows;
}
