// Stores the sample library as that of the user: sample FOLDER, where library.json and its projects lie. One
// of those becomes a repository.

#include "base/JsonReader.h"
#include "engine/library/LibraryWriter.h"
#include "engine/schedule/NextRun.h"
#include "platform/Keyring.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTimeZone>

// As if the user had saved it just now.
static void bringUpToDate(ScheduledTask &task, const ProjectPermission &project)
{
    task.projectCreated = project.created;
    task.projectNumber = project.fileNumber;
    if (!NextRun::moveOn(task, Date::now(), QTimeZone::systemTimeZoneId()))
        task.paused = true;
}

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    const QDir folder(application.arguments().value(1));
    const QString project = folder.filePath("Owls"), recipes = folder.filePath("Recipes");

    if (QProcess::execute(folder.filePath("makeRepository"), {}) != 0)
        qFatal("The sample repository can't be made.");

    QFile file(folder.filePath("library.json"));
    if (!file.open(QFile::ReadOnly))
        qFatal("%s can't be read.", qPrintable(file.fileName()));
    QByteArray json = file.readAll();
    json.replace("@project@", QUrl::fromLocalFile(project).toEncoded());
    json.replace("@recipes@", QUrl::fromLocalFile(recipes).toEncoded());
    Library library = fromJson<Library>(json);
    for (const QString &path : {project, recipes})
        library.projectPermissions[path] = ProjectPermission::of(path).value();
    for (ScheduledTask &task : library.scheduled)
        bringUpToDate(task, library.projectPermissions.value(task.folder.toLocalFile()));

    Keyring keyring;
    return LibraryWriter(Vault::open(keyring)).save(library) ? 0 : 1;
}
