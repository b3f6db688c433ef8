/*
 * Recognises a project's folder by its file number and creation time. The path isn't compared, so
 * a folder that was moved still matches at its new place.
 */
#include "engine/library/ProjectPermission.h"

#include "platform/FolderIdentity.h"

std::optional<ProjectPermission> ProjectPermission::of(const QString &folder)
{
    const auto identity = FolderIdentity::of(folder);
    if (!identity || !identity->created)
        return {};
    return ProjectPermission{folder.toUtf8(), identity->number, *identity->created};
}

bool ProjectPermission::matches(const QString &folder) const
{
    return FolderIdentity::of(folder) == FolderIdentity{fileNumber, created};
}
