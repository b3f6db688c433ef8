#include "engine/agent/Approval.h"

#include "engine/agent/EditPatch.h"
#include "engine/files/ProjectFileSearch.h"
#include "engine/files/SecretNames.h"
#include "platform/openInside.h"
#include "platform/Paths.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

#include <climits>

using namespace Qt::StringLiterals;

static QString fromFirstHunk(const QString &difference)
{
    return difference.startsWith(u"@@"_s) ? difference : difference.mid(difference.indexOf(u"\n@@"_s) + 1);
}

static QString detailsOf(const QJsonObject &input, const QJsonObject &toolCall)
{
    const QString difference = fromFirstHunk(input[u"diff"].toString());
    // Both, because whoever allows this allows both.
    if (input[u"command"].isString() && input[u"diff"].isString())
        return input[u"command"].toString() + u"\n\n"_s + difference;
    if (input[u"command"].isString())
        return input[u"command"].toString();
    if (input[u"diff"].isString())
        return difference;
    return QString::fromUtf8(QJsonDocument(input.isEmpty() ? toolCall : input).toJson()).trimmed();
}

static void compareWithFile(Approval &edit, const QString &folder)
{
    try {
        if (const auto text = ProjectFileSearch::asText(openInside(folder, edit.title)->readAll()))
            edit.details = EditPatch::withLinesOf(*text, EditPatch::State::before, edit.details).value_or(edit.details);
    } catch (const NotOpened &) {
        // A new file.
    }
}

Approval Approval::make(
    qint64 id, const QJsonObject &toolCall, const QString &folder, const QString &allow, const QString &deny)
{
    const QJsonObject input = toolCall[u"rawInput"].toObject();
    const QString file = input[u"filepath"].toString(input[u"filePath"].toString());
    const QString path = Paths::canonical(QDir(folder).absoluteFilePath(file));
    // A longer path is not resolved, so nobody knows where it leads.
    const bool isInside = !file.isEmpty() && path.size() < PATH_MAX && path != folder && Paths::isInside(path, folder);
    const QJsonArray locations = toolCall[u"locations"].toArray();

    Approval approval;
    approval.id = id;
    approval.title = isInside          ? QDir(folder).relativeFilePath(path)
                     : !file.isEmpty() ? path
                                       : toolCall[u"title"].toString(u"Review request"_s);
    approval.details = detailsOf(input, toolCall);
    approval.kind = toolCall[u"kind"].toString(approval.kind);
    approval.fileEdit = !file.isEmpty() && approval.kind == u"edit" && input[u"diff"].isString() &&
                        !input.contains(u"command") && locations.size() == 1 && locations[0][u"path"] == file;
    approval.projectEdit = isInside && approval.fileEdit;
    approval.callID = toolCall[u"toolCallId"].toString();
    approval.allow = allow;
    approval.deny = deny;
    if (approval.projectEdit)
        compareWithFile(approval, folder);
    if (approval.kind == u"edit" || (approval.kind == u"execute" && !input[u"command"].toString().isEmpty()))
        approval.inputKey = inputKeyOf(input, approval.kind);
    return approval;
}

QByteArray Approval::inputKeyOf(QJsonObject input, const QString &kind)
{
    if (kind == u"execute")
        input.remove(u"description"); // The model words it anew each time.
    // The members are sorted, so that equal objects give equal bytes.
    return QJsonDocument(input).toJson(QJsonDocument::Compact);
}

void Approval::setCommandFolder(const QString &commandFolder, const QString &projectFolder)
{
    if (kind != u"execute" || inputKey.isEmpty() || commandFolder.isEmpty())
        return;
    commandKey = inputKey + '\n' + commandFolder.toUtf8();
    // The first line of a command could pose as ours: the shell complains of it, and goes on.
    if (commandFolder != projectFolder || details.contains(u"working directory:"_s, Qt::CaseInsensitive))
        details.prepend(u"Working directory: "_s + commandFolder + u'\n');
}

bool Approval::asksItself() const
{
    // The shell takes all that stands in the quotes for one word, and runs nothing else.
    static const QRegularExpression shipping(uR"(\Abrindlark-ship '[^']*(?:'\\''[^']*)*'\z)"_s);
    const QJsonObject input = QJsonDocument::fromJson(inputKey).object();
    return kind == u"execute" && input.size() == 1 && shipping.match(input[u"command"].toString()).hasMatch();
}

bool Approval::canAutoEdit() const
{
    return projectEdit && !SecretNames::needsApproval(title);
}

bool Approval::canAutoEditOutside() const
{
    return fileEdit && !projectEdit && !SecretNames::needsApproval(title);
}
