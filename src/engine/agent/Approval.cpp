#include "engine/agent/Approval.h"

#include <QFileInfo>

#include <algorithm>

using namespace Qt::StringLiterals;

static bool holdsSecrets(const QString &folderOrFile)
{
    static const QStringList names{u".git"_s, u".ssh"_s, u".aws"_s, u".gnupg"_s};
    return names.contains(folderOrFile) || folderOrFile.startsWith(u".env"_s);
}

bool Approval::canAutoEdit() const
{
    static const QStringList keyFiles{u"key"_s, u"pem"_s, u"p12"_s, u"pfx"_s};
    const QString path = title.toLower();
    const QStringList pieces = path.split(u'/', Qt::SkipEmptyParts);
    return projectEdit && std::ranges::none_of(pieces, holdsSecrets) && !keyFiles.contains(QFileInfo(path).suffix());
}
