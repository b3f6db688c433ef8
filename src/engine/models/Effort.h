#pragma once

#include "base/Record.h"

#include <QObject>

#include <array>

namespace EffortEnum {
Q_NAMESPACE

/// How long the model may think before it answers. `textOf(effort)` is what files hold.
enum class Effort { none, low, medium, high, xhigh };
BOOST_DESCRIBE_ENUM(Effort, none, low, medium, high, xhigh)
Q_ENUM_NS(Effort)
}
using EffortEnum::Effort;

/// In the order of the picker.
inline constexpr std::array allEfforts{Effort::none, Effort::low, Effort::medium, Effort::high, Effort::xhigh};

/// What the user reads.
QString effortName(Effort effort);

/// What the model service calls it: from `medium` on, one step more than we do.
QByteArray wireEffort(Effort effort);

/// These use up the allowance faster, and the service wants to be told.
bool isHighEffort(Effort effort);
