#pragma once

#include "engine/replies/ReplyPiece.h"
#include "engine/turn/TurnActivity.h"

#include <variant>

/// One row of the transcript's list. A line is several, so that a view makes only the parts of it that are in sight.
struct TranscriptRow
{
    enum class Kind { prompt, piece, activity, step, actions, working, failure, divider };

    struct Prompt
    {
        QString text;
        std::optional<Date> created;
        bool hasFailure = false;
        /// The lines of the text that this row shows: all, unless there are very many.
        QString part;
        bool isFirst = true;
        bool isLast = true;
        /// The chips of the line's attachments stand above this row.
        bool showsSources = false;

        bool operator==(const Prompt &) const = default;
    };

    struct Activity
    {
        ActivityHeading heading;
        /// Counts the runs of tool calls in the line.
        int run = 0;
        bool isExpanded = false;

        bool operator==(const Activity &) const = default;
    };

    struct Step
    {
        ActivityStep step;
        int run = 0;
        /// Among the steps of the run.
        int index = 0;
        int count = 0;
        /// Its file lies in the project that the chat has now.
        bool opensFile = false;

        bool operator==(const Step &) const = default;
    };

    struct Actions
    {
        std::optional<int> modelRequests;
        /// This is the newest reply that saved files.
        bool showsResult = false;

        bool operator==(const Actions &) const = default;
    };

    struct Failure
    {
        QString reason;
        /// The work can be picked up from here.
        bool latest = false;
        bool isPrompt = false;
        bool hasBuildIssue = false;
        QString referencePath;

        bool operator==(const Failure &) const = default;
    };

    /// The project that a chat was moved to.
    struct Divider
    {
        QString name;
        QString path;

        bool operator==(const Divider &) const = default;
    };

    /// What a row of each kind holds, in the order of Kind. `working` holds the turn's status.
    using Content = std::variant<Prompt, ReplyPiece, Activity, Step, Actions, QString, Failure, Divider>;

    /// Stays the same while a reply grows, and so does the row's view.
    struct ID
    {
        QUuid line;
        Kind kind = Kind::prompt;
        /// Counts the rows of this kind in the line.
        int number = 0;

        bool operator==(const ID &) const = default;
    };

    ID id;
    Content content;
    bool beginsLine = false;
    bool endsLine = false;

    bool operator==(const TranscriptRow &) const = default;

    /// About how many lines of text it shows, for a scroll bar over rows that have no view yet.
    int estimatedLines() const;
};
BOOST_DESCRIBE_ENUM(TranscriptRow::Kind, prompt, piece, activity, step, actions, working, failure, divider)
BOOST_DESCRIBE_STRUCT(TranscriptRow::Prompt, (), (text, created, hasFailure, part, isFirst, isLast, showsSources))
BOOST_DESCRIBE_STRUCT(TranscriptRow::Activity, (), (heading, run, isExpanded))
BOOST_DESCRIBE_STRUCT(TranscriptRow::Step, (), (step, run, index, count, opensFile))
BOOST_DESCRIBE_STRUCT(TranscriptRow::Actions, (), (modelRequests, showsResult))
BOOST_DESCRIBE_STRUCT(TranscriptRow::Failure, (), (reason, latest, isPrompt, hasBuildIssue, referencePath))
BOOST_DESCRIBE_STRUCT(TranscriptRow::Divider, (), (name, path))
BOOST_DESCRIBE_STRUCT(TranscriptRow::ID, (), (line, kind, number))
BOOST_DESCRIBE_STRUCT(TranscriptRow, (), (id, content, beginsLine, endsLine))
