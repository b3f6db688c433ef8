/*
 * Records in a reply what a run of the agent produces: its text, its tool steps, their files and
 * their completion. A running count of the text's bytes gives each new step its offset, so all
 * text has to be added through the writer, and to the reply it was created with. The IDs of steps
 * begin with the run's own ID, so that a call is looked up among the steps of this run.
 */
#include "engine/turn/ReplyWriter.h"

#include "base/Characters.h"
#include "engine/turn/ReplySegment.h"
#include "platform/Paths.h"

#include <QDir>

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr int mostInTitle = 95;

static int bytesOf(const QString &text)
{
    int bytes = 0;
    for (const QChar unit : text)
        bytes += bytesOf(unit);
    return bytes;
}

ReplyWriter::ReplyWriter(const QUuid &run, const QString &folder, const Line &reply)
    : m_run(run.toString(QUuid::WithoutBraces).toUpper())
    , m_folder(folder)
    , m_start(reply.text.size())
    , m_bytes(bytesOf(reply.text))
{
}

QString ReplyWriter::stepID(const QString &callID) const
{
    return m_run + u':' + callID;
}

Line::Step *ReplyWriter::step(Line &reply, const QString &callID) const
{
    const auto step = std::ranges::find(reply.steps, stepID(callID), &Line::Step::id);
    return step == reply.steps.end() ? nullptr : &*step;
}

void ReplyWriter::addText(Line &reply, const QString &piece)
{
    // True only for the first piece added to a reply that already had text. "Done." followed by
    // "Next" becomes "Done.\n\nNext"; the size then differs from the start, so later pieces are
    // added unchanged.
    const bool continuesAnother = m_start > 0 && reply.text.size() == m_start;
    const QString added = continuesAnother ? u"\n\n"_s + piece : piece;
    reply.text += added;
    m_bytes += bytesOf(added);
}

static QString newID()
{
    return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper();
}

void ReplyWriter::addActivity(Line &reply, const QString &title) const
{
    reply.trackTool(newID(), title, m_bytes);
}

// Has to run before addTool() when a call ID may come again. The completed step gets a new ID, so
// step() no longer finds it under the call's ID and its record stays as it was.
void ReplyWriter::beginTool(Line &reply, const QString &callID) const
{
    Line::Step *earlier = step(reply, callID);
    if (earlier && (earlier->finished || earlier->outcome))
        earlier->id = newID();
}

void ReplyWriter::addTool(Line &reply, const QString &callID, const QString &title, const ToolInput &input) const
{
    reply.trackTool(stepID(callID), title, m_bytes);
    // The pointer is used without a check, which relies on trackTool() having left a step with
    // this ID.
    Line::Step &tool = *step(reply, callID);
    if (!input.activity.isEmpty())
        tool.activity = input.activity;
    // The transcript names files of the project alone, and not the project itself.
    const bool isInside = QDir::isRelativePath(input.path) || Paths::isInside(input.path, m_folder);
    // An empty path also counts as relative, so it has to be excluded here.
    if (!input.path.isEmpty() && isInside && input.path != m_folder)
        tool.file = QDir(m_folder).relativeFilePath(input.path);
}

void ReplyWriter::addEdit(Line &reply, const Approval &approval) const
{
    Line::Step *edit = step(reply, approval.callID);
    if (!edit)
        return;
    edit->file = approval.title;
    // Lines are counted only when the details begin with a hunk header; other details leave the
    // counts as they are.
    if (!approval.details.startsWith(u"@@ "_s))
        return;
    // Starting from zero gives both optionals a value and keeps a repeated approval from adding to
    // the earlier counts. A header followed by "-a", "+b" and "+c" gives two additions and one
    // deletion.
    edit->additions = edit->deletions = 0;
    for (const QStringView line : QStringView(approval.details).tokenize(u'\n')) {
        *edit->additions += line.startsWith(u'+');
        *edit->deletions += line.startsWith(u'-');
    }
}

bool ReplyWriter::finishTool(Line &reply, const QString &callID) const
{
    Line::Step *tool = step(reply, callID);
    if (tool)
        tool->finished = true;
    // False means that this run has no step for the call, and that nothing was changed.
    return tool;
}

QString ReplyWriter::shortTitle(const QString &title) const
{
    const QString text = title.trimmed();
    // The agent sometimes leaves out the first slash.
    const QString path = text.startsWith(u'/') ? text : u'/' + text;
    if (path == m_folder)
        return QDir(m_folder).dirName();
    if (Paths::isInside(path, m_folder)) {
        const QString file = path.sliced(m_folder.size() + 1);
        // A long path loses its beginning, because the file name stands at the end, while other
        // titles lose their end. Either way 94 characters and the ellipsis make 95.
        return Characters::areMoreThan(mostInTitle, file) ? u'…' + Characters::last(mostInTitle - 1, file) : file;
    }
    return Characters::areMoreThan(mostInTitle, text) ? Characters::first(mostInTitle - 1, text) + u'…' : text;
}

void addAction(Line &reply, const QString &action)
{
    // Only a direct repetition is dropped: read, read, edit, read is kept as read, edit, read.
    if (reply.actions.isEmpty() || reply.actions.last() != action)
        reply.actions.append(action);
}
