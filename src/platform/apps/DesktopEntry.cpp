#include "platform/apps/DesktopEntry.h"

#include "base/Problem.h"
#include "platform/keepApart.h"
#include "platform/Paths.h"

#include <QDirIterator>
#include <QLocale>
#include <QProcess>
#include <QRegularExpression>
#include <QSet>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

// Not QSettings, which splits values at commas and ends them at semicolons.
static QHash<QString, QString> mainGroupOf(const QString &path)
{
    QHash<QString, QString> values;
    QFile file(path);
    bool isInGroup = false;
    for (file.open(QFile::ReadOnly); file.isOpen() && !file.atEnd();) {
        const QString line = QString::fromUtf8(file.readLine()).trimmed();
        if (line.startsWith(u'['))
            isInGroup = line == u"[Desktop Entry]";
        else if (const qsizetype sign = line.indexOf(u'='); isInGroup && sign > 0)
            values.insert(line.first(sign).trimmed(), line.sliced(sign + 1).trimmed());
    }
    return values;
}

static QStringList commandOf(QString exec)
{
    static const QRegularExpression word(uR"re("((?:\\.|[^"\\])*)"|\S+)re"_s);
    static const QRegularExpression escape(uR"(\\(.))"_s);
    static const QRegularExpression placeholder(u"%(%)|%[a-zA-Z]"_s);
    // The file has its own escapes, around those of the quoted arguments.
    exec.replace(uR"(\\)"_s, uR"(\)"_s);
    QStringList command;
    for (const QRegularExpressionMatch &match : word.globalMatch(exec)) {
        const bool isQuoted = match.hasCaptured(1);
        QString argument = isQuoted ? match.captured(1).replace(escape, uR"(\1)"_s) : match.captured();
        if (!argument.replace(placeholder, uR"(\1)"_s).isEmpty() || isQuoted)
            command += argument;
    }
    return command;
}

static std::optional<DesktopEntry> readEntry(const QString &id, const QString &path)
{
    const QHash<QString, QString> values = mainGroupOf(path);
    if (values[u"Type"_s] != u"Application" || values[u"Hidden"_s] == u"true")
        return std::nullopt;
    const QString locale = QLocale::system().name();
    const QString name = values.value(
        u"Name[%1]"_s.arg(locale), values.value(u"Name[%1]"_s.arg(locale.section(u'_', 0, 0)), values[u"Name"_s]));
    return DesktopEntry{.id = id,
        .file = path,
        .name = name,
        .command = commandOf(values[u"Exec"_s]),
        .workingFolder = values[u"Path"_s],
        .windowClass = values[u"StartupWMClass"_s],
        .categories = values[u"Categories"_s].split(u';', Qt::SkipEmptyParts),
        .runsInTerminal = values[u"Terminal"_s] == u"true",
        .isInMenus = values[u"NoDisplay"_s] != u"true"};
}

static QList<DesktopEntry> entriesIn(const QStringList &folders)
{
    static constexpr QLatin1StringView ending(".desktop");
    QList<DesktopEntry> entries;
    // Of several files with one id the first counts, even when it hides the entry.
    QSet<QString> ids;
    for (const QString &folder : folders) {
        for (QDirIterator files(folder, {u'*' + ending}, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
            const QString path = files.next();
            const QString id = QDir(folder).relativeFilePath(path).chopped(ending.size()).replace(u'/', u'-');
            const std::optional<DesktopEntry> entry = ids.contains(id) ? std::nullopt : readEntry(id, path);
            ids += id;
            if (entry)
                entries += *entry;
        }
    }
    return entries;
}

QList<DesktopEntry> DesktopEntry::all()
{
    return entriesIn(QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation));
}

std::optional<DesktopEntry> DesktopEntry::findInstalled(const QString &id)
{
    QStringList folders = QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation);
    folders.removeAll(QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation));
    folders.removeIf([home = Paths::canonical(QDir::homePath())](
                         const QString &folder) { return Paths::isInside(Paths::canonical(folder), home); });
    for (const DesktopEntry &entry : entriesIn(folders)) {
        if (entry.id == id || id == entry.id + ".desktop"_L1)
            return entry;
    }
    return std::nullopt;
}

int DesktopEntry::launch() const
{
    QProcess program;
    program.setProgram(command.value(0));
    program.setArguments(command.mid(1));
    program.setWorkingDirectory(workingFolder.isEmpty() ? QDir::homePath() : workingFolder);
    keepApart(program);
    qint64 process = 0;
    if (!program.startDetached(&process))
        throw Problem(u"The app could not be started."_s);
    return int(process);
}
