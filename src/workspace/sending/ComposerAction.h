#pragma once

#include <QObject>
#include <qqmlintegration.h>

namespace ComposerActionEnum {
Q_NAMESPACE
QML_ELEMENT

/// What the main button of a composer does.
enum class ComposerAction {
    send,
    disabledSend,
    /// Drops the message that waits for its attachments.
    cancelPending,
    stop,
    /// Goes to the other chat that is being answered.
    showRun,
};
Q_ENUM_NS(ComposerAction)
}
using ComposerActionEnum::ComposerAction;
