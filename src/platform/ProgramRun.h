#pragma once

#include "base/Task.h"
#include "platform/ChildProcess.h"

#include <limits>

struct RunOptions
{
    static constexpr qsizetype unlimited = std::numeric_limits<qsizetype>::max();

    /// All that the program reads from its standard input.
    QByteArray input = {};
    /// The output is cut at the first of these limits that it passes, and the program is ended.
    qsizetype mostBytes = unlimited;
    qsizetype mostLines = unlimited;
    /// Of a longer output only so many bytes of the beginning and of the end are kept, and the program goes on.
    qsizetype keptEnds = unlimited;
    /// Gets the output in pieces, on another thread, in place of ProgramResult::output. It returns false when it has
    /// seen enough, which cuts the output like a limit.
    std::function<bool(const QByteArray &piece)> reader = {};
    /// For a program that changes something: it goes on when its ProgramRun is destroyed, until the application quits.
    bool mustFinish = false;
    /// What becomes of one that must finish then. Nobody reads its output any more.
    Program::WithoutOwner atQuit = Program::WithoutOwner::isTerminated;
};

struct ProgramResult
{
    /// Says nothing when the output was cut.
    ProgramEnd end;
    QByteArray output;
    /// The standard error stream. Of a flood, the first and the last 32 KB.
    QByteArray errors;
    bool wasCut = false;
};

/// Runs a program to its end and collects what it prints. The program starts with the constructor, so several can run
/// side by side and be awaited one after the other. The destructor ends it with SIGTERM.
class ProgramRun
{
public:
    explicit ProgramRun(Program program, RunOptions options = {});
    ~ProgramRun();
    Q_DISABLE_COPY(ProgramRun)

    /// Can be awaited once.
    Task<ProgramResult> result();

private:
    struct Collected;

    std::shared_ptr<Collected> m_collected;
};
