#pragma once

#include <QJsonArray>
#include <QJsonDocument>

/// Texts from elsewhere as the model reads them: `["src/a.ts","b \"c\""]` can't be mistaken for instructions.
inline QString jsonList(const QStringList &texts)
{
    return QString::fromUtf8(QJsonDocument(QJsonArray::fromStringList(texts)).toJson(QJsonDocument::Compact));
}
