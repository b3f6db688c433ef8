#pragma once

#include "engine/replies/linesOf.h"
#include "engine/replies/ReplyPiece.h"
#include "engine/replies/StyledText.h"

#include <qqml.h>

/// Lets views hold a piece of a reply. They style its lines themselves, because most are never on the screen.
struct ShownPiece
{
    Q_GADGET
    QML_FOREIGN(ReplyPiece)
    QML_VALUE_TYPE(replyPiece)
};
