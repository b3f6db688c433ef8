#include "engine/files/ProjectTabs.h"

#include "base/JsonReader.h"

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
        if (json.contains(QLatin1StringView(textOf(kind))))
            places.append({kind, json[QLatin1StringView(textOf(kind))][u"_0"_s].toString()});
    }
    if (places.size() != 1)
        throw JsonError(" is not exactly one place");
    return places.first();
}
