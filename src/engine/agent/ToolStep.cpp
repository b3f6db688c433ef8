#include "engine/agent/ToolStep.h"

#include "base/Cell.h"

#include <QHash>

using namespace Qt::StringLiterals;

QString ToolStep::toolName(const Line::Step &step)
{
    return step.title.toLower().section(u' ', 0, 0, QString::SectionSkipEmpty);
}

ToolStep::Group ToolStep::group(const Line::Step &step)
{
    static const QHash<QString, Group> groups{
        {u"read"_s, Group::read},
        {u"glob"_s, Group::read},
        {u"grep"_s, Group::read},
        {u"list"_s, Group::read},
        {u"search"_s, Group::read},
        {u"ls"_s, Group::read},
        {u"edit"_s, Group::edit},
        {u"write"_s, Group::edit},
        {u"patch"_s, Group::edit},
        {u"apply_patch"_s, Group::edit},
        {u"multiedit"_s, Group::edit},
        {u"bash"_s, Group::command},
        {u"shell"_s, Group::command},
        {u"execute"_s, Group::command},
        {u"terminal"_s, Group::command},
        {u"todowrite"_s, Group::plan},
        {u"todoread"_s, Group::plan},
    };
    return groups.value(toolName(step), Group::other);
}

QString ToolStep::filePath(const Line::Step &step)
{
    if (group(step) != Group::edit && toolName(step) != u"read"_s)
        return {};
    const bool isShortened = step.detail.contains(u'…') || step.detail.contains(u"..."_s);
    return !step.file.isEmpty() ? step.file : isShortened ? QString() : step.detail;
}

bool ToolStep::isInProject(const QString &path)
{
    return !path.isEmpty() && !path.startsWith(u'/') && !path.split(u'/').contains(u".."_s);
}

static QString verb(const Line::Step &step, bool isRunning)
{
    const QString tool = ToolStep::toolName(step);
    switch (ToolStep::group(step)) {
    case ToolStep::Group::read:
        if (tool == u"read"_s)
            return isRunning ? u"Reading"_s : u"Read"_s;
        if (tool == u"list"_s || tool == u"ls"_s)
            return isRunning ? u"Listing"_s : u"Listed"_s;
        return isRunning ? u"Searching for"_s : u"Searched for"_s;
    case ToolStep::Group::edit:
        return isRunning ? u"Editing"_s : u"Edited"_s;
    case ToolStep::Group::command:
        return isRunning ? u"Running"_s : u"Ran"_s;
    case ToolStep::Group::plan:
        return isRunning ? u"Updating plan"_s : u"Updated plan"_s;
    case ToolStep::Group::other:
        break;
    }
    return {};
}

QString ToolStep::ownToolCaption(const Line::Step &step, bool isRunning)
{
    // The agent puts the name of our tool server before that of each tool.
    static const QHash<QString, std::pair<QString, QString>> captions{
        {u"morvik_ask_question"_s, {u"Asking a question"_s, u"Asked a question"_s}},
        {u"morvik_search_chats"_s, {u"Searching chats"_s, u"Searched chats"_s}},
        {u"morvik_web_search"_s, {u"Searching the web"_s, u"Searched the web"_s}},
        {u"morvik_web_fetch"_s, {u"Reading a web page"_s, u"Read a web page"_s}},
        {u"morvik_automation_manage"_s, {u"Managing automations"_s, u"Managed automations"_s}},
        {u"morvik_browser"_s, {u"Using the browser"_s, u"Used the browser"_s}},
        {u"morvik_desktop"_s, {u"Using the computer"_s, u"Used the computer"_s}},
    };
    const auto [running, finished] = captions.value(toolName(step));
    return isRunning ? running : finished;
}

QString ToolStep::caption(const Line::Step &step, bool isRunning)
{
    if (const QString own = ownToolCaption(step, isRunning); !own.isEmpty())
        return own;
    if (group(step) == Group::other)
        return step.detail.isEmpty() ? step.title : step.detail;
    const QString verb = ::verb(step, isRunning);
    if (!filePath(step).isEmpty())
        return verb;
    QString subject = step.activity.isEmpty() ? step.detail : step.activity;
    if (!subject.isEmpty())
        return verb + u' ' + nameOnOneLine(subject.replace(u'\n', u' '));
    if (verb.endsWith(u" for"_s))
        return isRunning ? u"Searching project"_s : u"Searched project"_s;
    return verb;
}
