#pragma once

#include "base/Date.h"
#include "base/GrowingText.h"
#include "engine/attachments/Source.h"
#include "engine/preview/PreviewBuildIssue.h"

#include <QList>

/// One message of a chat: the user's, or the reply to it.
struct Line
{
    /// One tool call of a reply.
    struct Step
    {
        /// How a step has ended that did not simply finish.
        enum class Outcome { commandDenied, editDenied, denied, redirected, failed, stopped };

        /// The turn and the agent's own name for the call.
        QString id;
        /// Its offset in the reply's text, in bytes of UTF-8.
        int offset = 0;
        QString title = {};
        /// A later title.
        QString detail = {};
        /// Relative to the project, if it lies there.
        QString file = {};
        /// The command, or what was searched or asked.
        QString activity = {};
        std::optional<int> additions = {};
        std::optional<int> deletions = {};
        bool finished = false;
        std::optional<Outcome> outcome = {};

        static constexpr std::array required{"id", "offset", "title"};
        bool operator==(const Step &) const = default;
    };

    /// What was open beside the chat when the user sent the message.
    struct LocalReference
    {
        /// Relative to the project.
        QString path;
        /// Shown as a page, and not as a text.
        bool preview = false;

        bool operator==(const LocalReference &) const = default;
    };

    QUuid id = QUuid::createUuid();
    /// Written by the user.
    bool user = false;
    GrowingText text = {};
    /// Kept from earlier versions. A reply that has some is never empty.
    QStringList actions = {};
    QList<Step> steps = {};
    /// Relative to the project, each once.
    QStringList savedFiles = {};
    /// Written before the chat moved to another project.
    bool previousProject = false;
    /// The user has given the turn another direction.
    bool redirected = false;
    /// The kind of the request that the user has refused: "execute", "edit", "blocked" or another.
    QString deniedKind = {};
    QList<Source> sources = {};
    std::optional<LocalReference> localReference = {};
    std::optional<PreviewBuildIssue> buildIssue = {};
    /// Kept from earlier versions.
    std::optional<bool> helpful = {};
    /// Why the turn has failed.
    QString failure = {};
    /// How many requests to the model were answered.
    std::optional<int> modelRequests = {};
    std::optional<Date> created = Date::now();

    static constexpr std::array required{"id", "user", "text"};
    bool operator==(const Line &) const = default;

    /// A tool call belongs to this reply, at this byte of its text. Called again with another title, that becomes its
    /// detail.
    void trackTool(const QString &id, const QString &title, int offset);
    void markTool(const QString &id, Step::Outcome outcome);
};

/// What files and the user know an outcome by.
const char *textOf(Line::Step::Outcome outcome);

BOOST_DESCRIBE_ENUM(Line::Step::Outcome, commandDenied, editDenied, denied, redirected, failed, stopped)
BOOST_DESCRIBE_STRUCT(
    Line::Step, (), (id, offset, title, detail, file, activity, additions, deletions, finished, outcome))
BOOST_DESCRIBE_STRUCT(Line::LocalReference, (), (path, preview))
BOOST_DESCRIBE_STRUCT(Line, (),
    (id, user, text, actions, steps, savedFiles, previousProject, redirected, deniedKind, sources, localReference,
        buildIssue, helpful, failure, modelRequests, created))
