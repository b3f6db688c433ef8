#pragma once

#include "engine/models/Effort.h"

#include <QList>

namespace ChatModelEnum {
Q_NAMESPACE

/// Who answers a conversation.
enum class ChatModel {
    privateAI,
    /// Refuses less, and may be chosen only by adults who have said so.
    uncensored
};
Q_ENUM_NS(ChatModel)
}
using ChatModelEnum::ChatModel;

/// In the order of the menu.
inline constexpr std::array allChatModels{ChatModel::privateAI, ChatModel::uncensored};

/// The effort of a model for which the user has chosen none yet.
inline constexpr Effort firstEffort = Effort::medium;

struct ChatModelDetails
{
    /// The name in requests to the model service.
    QByteArray id;
    QList<Effort> efforts;
    /// In a side chat.
    QString name;
    /// On the button beside a coding chat's message.
    QString codingLabel;
    /// In the menu of a coding chat.
    QString codingTitle;
    QString subtitle;
    /// It is told its effort by name, and answers the high ones from a tier of their own. Others can only think or not.
    bool hasEffortTiers;

    /// The effort for which the service reckons.
    Effort tier(Effort effort) const { return hasEffortTiers ? effort : Effort::medium; }
};

const ChatModelDetails &detailsOf(ChatModel model);
