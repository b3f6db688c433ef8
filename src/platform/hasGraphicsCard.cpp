#include "platform/hasGraphicsCard.h"

#include <QDir>

using namespace Qt::StringLiterals;

bool hasGraphicsCard()
{
    // Nvidia's own driver and WSL need no render node.
    return !QDir(u"/dev/dri"_s).entryList({u"renderD*"_s}, QDir::System).isEmpty() ||
           QFile::exists(u"/dev/nvidiactl"_s) || QFile::exists(u"/dev/dxg"_s);
}
