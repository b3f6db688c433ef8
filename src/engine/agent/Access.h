#pragma once

#include <QObject>

namespace AccessEnum {
Q_NAMESPACE

/// How much a chat lets the agent do without asking.
enum class Access {
    /// Every command and every change of a file is asked for.
    ask,
    /// Commands run without a question, in the same sandbox.
    automatic,
    /// No question and no sandbox.
    full,
};
Q_ENUM_NS(Access)
}
using AccessEnum::Access;

/// What the user reads.
QString accessName(Access access);
