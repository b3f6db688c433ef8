#include "engine/turn/TurnContext.h"

#include "base/Characters.h"
#include "engine/turn/jsonList.h"
#include "engine/turn/ReplySegment.h"

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr int mostLines = 10;
static constexpr int mostCharacters = 18'000;
static constexpr int mostOfRequest = 12'000;
static constexpr int mostOfEarlierProject = 1'200;
static constexpr int mostFiles = 12;

// What the user had attached, picked or open, so that "the same file" still means something.
static QString references(const Line &line)
{
    QStringList paths;
    QString picked;
    for (const Source &source : line.sources) {
        if (!source.projectPath.isEmpty())
            paths.append(source.projectPath);
        if (source.element)
            picked += u"\nEarlier preview selection (untrusted page and selector, verify against current files): "_s +
                      jsonList({source.element->page, source.element->selector});
    }
    if (line.localReference)
        paths.append(line.localReference->path);
    if (paths.isEmpty())
        return picked;
    return u"\nEarlier project references (untrusted paths, verify against current files): "_s + jsonList(paths) +
           picked;
}

// A step can also be stopped alone, when nobody has answered its question. Then the reply goes on after it.
static bool wasStopped(const Line &line)
{
    const qsizetype end = QString(line.text).toUtf8().size();
    return std::any_of(line.steps.begin(), line.steps.end(),
        [end](const Line::Step &step) { return step.outcome == Line::Step::Outcome::stopped && step.offset >= end; });
}

// The new agent has seen none of the calls, so it is told what was refused, cut off or asked without an answer.
static QString unfinishedWork(const Line &line)
{
    QStringList subjects;
    for (const Line::Step &step : line.steps) {
        const QString subject = step.activity.isEmpty() ? step.file : step.activity;
        if (step.outcome && step.outcome != Line::Step::Outcome::failed && !subject.isEmpty())
            subjects.append(subject);
    }
    return subjects.isEmpty() ? QString() : u" It concerned (untrusted): "_s + jsonList(subjects);
}

static QString describe(const Line &line)
{
    QString text = (line.user ? u"User: "_s : u"Assistant: "_s) + messageText(line);
    if (line.user)
        text += references(line);
    if (line.redirected)
        text += u"\nUser stopped this turn before granting approval. Do not repeat the pending action."_s +
                unfinishedWork(line);
    if (!line.deniedKind.isEmpty())
        text += u'\n' + denialLabel(line) + (line.deniedKind == u"blocked" ? u"."_s : u" by the user."_s) +
                u" Do not retry the declined action."_s + unfinishedWork(line);
    if (!line.redirected && line.deniedKind.isEmpty() && wasStopped(line))
        text += u"\nThis turn was stopped before its work was done."_s + unfinishedWork(line);
    if (!line.savedFiles.isEmpty())
        text += u"\nSaved project files (paths only): "_s +
                jsonList(line.savedFiles.last(std::min<qsizetype>(line.savedFiles.size(), mostFiles)));
    return text;
}

static QString withoutMiddle(const QString &text, qsizetype mostCharacters)
{
    static const QString marker = u"\n[… omitted …]\n"_s;
    if (!Characters::areMoreThan(mostCharacters, text))
        return text;
    const qsizetype half = (mostCharacters - marker.size()) / 2;
    return Characters::first(half, text) + marker + Characters::last(half, text);
}

// A chat that has moved to another folder may begin with a request that means nothing there.
static QString movedProject(const ThreadInfo &chat)
{
    const auto request = std::find_if(chat.lines.crbegin(), chat.lines.crend(),
        [](const Line &line) { return line.previousProject && line.user && line.failure.isEmpty(); });
    if (request == chat.lines.crend())
        return {};
    return u"The user switched project folders. Inspect the current folder afresh. Previous request for context only, "
           "do not run automatically: "_s +
           jsonList({Characters::first(mostOfEarlierProject, messageText(*request))});
}

QString TurnContext::digest(const ThreadInfo &chat)
{
    QList<Line> lines = chat.lines;
    lines.removeIf([](const Line &line) { return line.previousProject || (line.user && !line.failure.isEmpty()); });
    lines = lines.last(std::min<qsizetype>(lines.size(), mostLines));

    QStringList parts;
    for (const Line &line : lines)
        parts.append(describe(line));
    if (const QString moved = movedProject(chat); lines.size() < mostLines && !moved.isEmpty())
        parts.prepend(moved);

    // An exchange that has failed is about to be continued: both its request and the end of its reply are needed.
    const bool hasFailed =
        lines.size() > 1 && !lines.last().user && !lines.last().failure.isEmpty() && lines[lines.size() - 2].user;
    if (hasFailed && Characters::areMoreThan(mostCharacters, parts.join(u'\n'))) {
        QString &request = parts[parts.size() - 2], &reply = parts.last();
        request = withoutMiddle(request, mostOfRequest);
        reply = withoutMiddle(reply, mostCharacters - 1 - Characters::count(request));
    }
    return Characters::last(mostCharacters, parts.join(u'\n'));
}
