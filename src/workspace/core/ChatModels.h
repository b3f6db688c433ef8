#pragma once

#include "engine/models/ChatModel.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QVariant>

/// The models and their efforts as a menu lists them. A coding chat (`code`) uses other names than a general one.
class ChatModels : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE QVariantList all() const { return listOf(allChatModels); }
    Q_INVOKABLE QVariantList efforts(ChatModelEnum::ChatModel model) const { return listOf(detailsOf(model).efforts); }

    /// On the button.
    Q_INVOKABLE QString label(ChatModelEnum::ChatModel model, bool code) const
    {
        return code ? detailsOf(model).codingLabel : detailsOf(model).name;
    }
    /// In the menu.
    Q_INVOKABLE QString title(ChatModelEnum::ChatModel model, bool code) const
    {
        return code ? detailsOf(model).codingTitle : detailsOf(model).name;
    }
    Q_INVOKABLE QString subtitle(ChatModelEnum::ChatModel model) const { return detailsOf(model).subtitle; }
    Q_INVOKABLE QString effortName(EffortEnum::Effort effort) const { return ::effortName(effort); }

private:
    // Views compare enums as numbers.
    static QVariantList listOf(const auto &values)
    {
        QVariantList list;
        for (const auto value : values)
            list.append(int(value));
        return list;
    }
};
