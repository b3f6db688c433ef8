#pragma once

#include "engine/prompts/PromptSet.h"
#include "tests/Signer.h"

/// Signs prompt releases.
class Publisher : public Signer
{
public:
    /// A good payload, issued then, with some members of another value.
    static QByteArray payload(int version, qint64 issued, const QJsonObject &others = {})
    {
        QJsonObject sections;
        for (const QString &name : PromptSet::builtIn().sections.keys())
            sections[name] = name + QString(" of version %1").arg(version);
        QJsonObject payload{{"schema", 1}, {"issued", issued}, {"expires", issued + 86'400}, {"version", version},
            {"sections", sections}};
        for (const QString &name : others.keys())
            payload[name] = others[name];
        return QJsonDocument(payload).toJson();
    }
};
