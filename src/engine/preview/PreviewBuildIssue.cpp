#include "engine/preview/PreviewBuildIssue.h"

#include "engine/files/ProjectFileSearch.h"
#include "engine/site/Site.h"

#include <QDir>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

std::optional<PreviewBuildIssue> PreviewBuildIssue::find(const QString &output, const QString &root)
{
    // "✘ [ERROR] Could not resolve "./Button"", and below it "    src/App.tsx:3:7:".
    static const QRegularExpression error(u"^.*\\[ERROR\\].*$"_s, QRegularExpression::MultilineOption);
    static const QRegularExpression position(
        u"^ +(src/[A-Za-z0-9_ /.-]+):(\\d+):\\d+:"_s, QRegularExpression::MultilineOption);
    static const QRegularExpression nextMessage(u"^\\S+ \\[(ERROR|WARNING)\\]"_s, QRegularExpression::MultilineOption);
    const auto message = error.match(output);
    // Warnings and later errors have places too.
    const QString rest = output.mid(message.capturedEnd());
    const auto location = position.match(rest.left(rest.indexOf(nextMessage)));
    const QString path = location.captured(1), file = QDir(root).filePath(path);
    const int line = location.captured(2).toInt();
    if (!message.hasMatch() || line < 1 || !ProjectFileSearch(root).allowed(file) || !Site::valid(file, root))
        return {};
    return PreviewBuildIssue{path, line, message.captured().contains(u"Could not resolve"_s)};
}

QString PreviewBuildIssue::message() const
{
    return u"%1 in %2 at line %3"_s.arg(missingImport ? u"Unresolved import"_s : u"Build error"_s, path).arg(line);
}
