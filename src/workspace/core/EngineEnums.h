#pragma once

#include "engine/agent/Access.h"
#include "engine/models/ChatModel.h"
#include "engine/tabs/TabPane.h"

#include <qqmlregistration.h>

// Views say `AccessEnum.Access.full`. The engines know nothing of QML, so their enums are registered here. qmllint
// finds the type of a property or an argument only by its whole name, such as `AccessEnum::Access`.

namespace AccessForViews {
Q_NAMESPACE
QML_FOREIGN_NAMESPACE(AccessEnum)
QML_NAMED_ELEMENT(AccessEnum)
}

namespace ChatModelForViews {
Q_NAMESPACE
QML_FOREIGN_NAMESPACE(ChatModelEnum)
QML_NAMED_ELEMENT(ChatModelEnum)
}

namespace EffortForViews {
Q_NAMESPACE
QML_FOREIGN_NAMESPACE(EffortEnum)
QML_NAMED_ELEMENT(EffortEnum)
}

namespace TabPaneForViews {
Q_NAMESPACE
QML_FOREIGN_NAMESPACE(TabPaneEnum)
QML_NAMED_ELEMENT(TabPane)
}
