// Stores the sample library as that of the user: sample FOLDER, where library.json and the project Owls lie.

#include "base/JsonReader.h"
#include "engine/library/LibraryWriter.h"
#include "platform/Keyring.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    const QDir folder(application.arguments().value(1));
    const QString project = folder.filePath("Owls");

    QFile file(folder.filePath("library.json"));
    if (!file.open(QFile::ReadOnly))
        qFatal("%s can't be read.", qPrintable(file.fileName()));
    Library library = fromJson<Library>(file.readAll().replace("@project@", QUrl::fromLocalFile(project).toEncoded()));
    library.projectPermissions = {{project, ProjectPermission::of(project).value()}};

    Keyring keyring;
    return LibraryWriter(Vault::open(keyring)).save(library) ? 0 : 1;
}
