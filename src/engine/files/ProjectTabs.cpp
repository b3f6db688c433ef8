#include "engine/files/ProjectTabs.h"

#include "base/JsonReader.h"
#include "engine/files/ProjectFileSearch.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

QJsonObject ProjectTabs::Place::toJson() const
{
    QJsonObject payload;
    if (kind == folder || kind == document)
        payload[u"_0"_s] = path;
    return {{textOf(kind), payload}};
}

ProjectTabs::Place ProjectTabs::Place::fromJson(const QJsonObject &json)
{
    QList<Place> places;
    for (const Kind kind : {files, changes, folder, document}) {
        const QJsonValue payload = json[QLatin1StringView(textOf(kind))];
        if (payload.isUndefined())
            continue;
        if ((kind == folder || kind == document) && !payload[u"_0"_s].isString())
            throw JsonError(" has no path");
        places.append({kind, payload[u"_0"_s].toString()});
    }
    if (places.size() != 1)
        throw JsonError(" is not exactly one place");
    return places.first();
}

std::optional<QString> ProjectTabs::Place::find(const QString &root) const
{
    if (path.isEmpty() || path.startsWith(u'/') || path.contains(QChar::Null))
        return {};
    const QString place = QDir(root).filePath(path);
    const QFileInfo info(place);
    const bool isThere = kind == folder ? info.isDir() : kind == document && info.isFile();
    return isThere && ProjectFileSearch(root).allowed(place) ? std::optional(place) : std::nullopt;
}
