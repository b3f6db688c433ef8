#pragma once

#include "engine/agent/ToolStep.h"

/// The one line that sums up a run of tool calls.
struct ActivityHeading
{
    QString title;
    /// Of the only step. Null for several.
    std::optional<ToolStep::Group> group;
    /// The title tells what is going on right now.
    bool isWorking = false;

    bool operator==(const ActivityHeading &) const = default;
};
BOOST_DESCRIBE_STRUCT(ActivityHeading, (), (title, group, isWorking))

/// One tool call under an opened heading.
struct ActivityStep
{
    /// What kind of status it has.
    enum class State { plain, waiting, failed };

    ToolStep::Group group = ToolStep::Group::other;
    /// It reads one file, and doesn't search.
    bool reads = false;
    QString caption = {};
    QString file = {};
    QString status = {};
    State state = State::plain;
    QString tip = {};
    /// This is the command that runs now.
    bool isHighlighted = false;

    bool operator==(const ActivityStep &) const = default;
};
BOOST_DESCRIBE_ENUM(ActivityStep::State, plain, waiting, failed)
BOOST_DESCRIBE_STRUCT(ActivityStep, (), (group, reads, caption, file, status, state, tip, isHighlighted))

/// A run of tool calls between two texts of a reply, and what the transcript says about it.
struct TurnActivity
{
    /// The oldest first, and at least one.
    QList<Line::Step> steps;
    /// Stands in place of the heading, such as "Waiting for your answer" or "Command denied".
    QString special = {};
    /// The ids of the steps that wait for approval, and of the commands that still run.
    QStringList pending = {};
    QStringList runningCommands = {};
    /// The title of the run that the turn is working on. Empty for any other.
    QString live = {};

    ActivityHeading heading() const;
    QList<ActivityStep> rows() const;

    /// Puts the turn's status into words while it is only the name of the reply's last action.
    static QString liveTitle(const QString &status, const QStringList &actions);
    static QString summary(const QList<Line::Step> &steps);
};
