#include "platform/folderAnswers.h"

#include "base/inBackground.h"
#include "platform/lookBriefly.h"
#include "platform/Mounts.h"

#include <QFileInfo>

static bool existsSoon(const QString &path)
{
    return lookBriefly(path, [path] { return QFileInfo::exists(path); }).value_or(false);
}

Task<bool> folderAnswers(QString path)
{
    if (!Mounts::canHang(path))
        co_return true;
    co_return co_await inBackground(&existsSoon, path);
}
