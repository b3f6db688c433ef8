#include "platform/ProgramRun.h"

#include "base/Waiting.h"

#include <QCoreApplication>
#include <QPointer>

static constexpr qsizetype keptErrorBytes = 32 * 1024;

/// Belongs to the thread of the pipes until the program has ended, except for what is marked.
struct ProgramRun::Collected
{
    RunOptions options;
    ProgramResult result;
    qsizetype lineCount = 0;
    // Of the main thread.
    QPointer<ChildProcess> process;
    QPointer<Waiting> waiting;

    bool keepOutput(const QByteArray &piece);
    void keepErrors(const QByteArray &piece);
};

static void keepEnds(QByteArray &bytes, qsizetype size)
{
    if (bytes.size() / 2 >= size)
        bytes.remove(size, bytes.size() - 2 * size);
}

// False when the piece passes a limit.
bool ProgramRun::Collected::keepOutput(const QByteArray &piece)
{
    if (options.reader)
        return options.reader(piece);

    qsizetype kept = std::min(piece.size(), options.mostBytes - result.output.size());
    if (options.mostLines != RunOptions::unlimited) {
        qsizetype end = 0;
        for (; end < kept && lineCount < options.mostLines; ++end)
            lineCount += piece[end] == '\n';
        kept = end;
    }
    result.output.append(piece.constData(), kept);
    keepEnds(result.output, options.keptEnds);
    return kept == piece.size();
}

void ProgramRun::Collected::keepErrors(const QByteArray &piece)
{
    result.errors += piece;
    keepEnds(result.errors, keptErrorBytes);
}

ProgramRun::ProgramRun(Program program, RunOptions options) : m_collected(std::make_shared<Collected>())
{
    m_collected->options = std::move(options);
    const auto readOutput = [collected = m_collected, mainThread = qApp](const QByteArray &piece) {
        if (collected->result.wasCut || collected->keepOutput(piece))
            return;
        collected->result.wasCut = true;
        const auto endProgram = [collected] {
            if (collected->process)
                collected->process->terminate();
        };
        QMetaObject::invokeMethod(mainThread, endProgram, Qt::QueuedConnection);
    };
    const auto readErrors = [collected = m_collected](const QByteArray &piece) { collected->keepErrors(piece); };

    program.withoutOwner = m_collected->options.atQuit;
    auto *process = new ChildProcess(program, readOutput, readErrors);
    m_collected->process = process;
    process->setParent(qApp);
    process->write(m_collected->options.input);
    process->closeInput();
    QObject::connect(process, &ChildProcess::ended, process, [collected = m_collected](const ProgramEnd &end) {
        collected->result.end = end;
        collected->process->deleteLater();
        if (collected->waiting)
            collected->waiting->wake();
    });
}

ProgramRun::~ProgramRun()
{
    if (!m_collected->options.mustFinish)
        delete m_collected->process;
}

Task<ProgramResult> ProgramRun::result()
{
    Waiting end;
    m_collected->waiting = &end;
    if (m_collected->process && m_collected->process->isRunning())
        co_await end;
    co_return std::move(m_collected->result);
}
