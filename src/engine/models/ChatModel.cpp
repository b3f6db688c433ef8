/*
 * Holds the fixed identifier, efforts and display texts of each chat model, and looks them up by
 * enum value.
 */
#include "engine/models/ChatModel.h"

using namespace Qt::StringLiterals;

const ChatModelDetails &detailsOf(ChatModel model)
{
    // Static, so the returned reference stays valid until the program ends. It is built at the
    // first call.
    static const ChatModelDetails privateAI{
        "deepseek-v4-1-flash-1214",
        {allEfforts.begin(), allEfforts.end()},
        u"Private"_s,
        u"DeepSeek 1214"_s,
        u"DeepSeek V4.1 Flash 1214"_s,
        u"Nobody can read your chats"_s,
        true,
    };
    static const ChatModelDetails uncensored{
        "morvik-uncensored",
        {Effort::low, Effort::medium, Effort::high},
        u"Uncensored"_s,
        u"DeepSeek 1214 Uncensored"_s,
        u"DeepSeek V4.1 Flash 1214 Abliterated"_s,
        u"Fewer refusals. 18+"_s,
        false,
    };
    switch (model) {
    case ChatModel::privateAI:
        return privateAI;
    case ChatModel::uncensored:
        return uncensored;
    }
    // Reaching this is undefined behaviour, so a new model needs its own case above.
    Q_UNREACHABLE();
}
