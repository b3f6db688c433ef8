#include "platform/folderAnswers.h"

#include "base/inBackground.h"
#include "platform/FolderIdentity.h"
#include "platform/Mounts.h"

Task<bool> folderAnswers(QString path)
{
    if (!Mounts::canHang(path))
        co_return true;
    // With the dot a link is followed.
    const QString inside = path + QStringLiteral("/.");
    const std::optional<FolderIdentity> identity = co_await inBackground(&FolderIdentity::of, inside);
    co_return identity.has_value();
}
