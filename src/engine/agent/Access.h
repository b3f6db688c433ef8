#pragma once

/// How much a chat lets the agent do without asking.
enum class Access {
    /// Every command and every change of a file is asked for.
    ask,
    /// Commands run without a question, behind the same walls.
    automatic,
    /// No question and no walls.
    full,
};
