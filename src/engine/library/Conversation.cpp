/*
 * Names a conversation after the first 80 characters of its first line.
 */
#include "engine/library/Conversation.h"

#include "base/Characters.h"

QString Conversation::title() const
{
    return lines.isEmpty() ? QStringLiteral("New chat") : Characters::first(80, lines.first().text);
}
