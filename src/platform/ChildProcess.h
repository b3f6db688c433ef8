#pragma once

#include <QObject>

#include <chrono>
#include <functional>
#include <memory>

/// A program to start. No shell reads any of this.
struct Program
{
    /// Absolute, because no PATH is searched.
    QByteArray path;
    QList<QByteArray> arguments = {};
    /// "NAME=value". The program sees nothing else of our own environment.
    QList<QByteArray> environment = {};
    QByteArray folder = "/";
    /// Gives the program a socket, as its descriptor 3, that closes when it shall end or when ours has ended, however
    /// that came. The program tidies up and ends by itself then; it gets no signal from us.
    bool hasLifeline = false;
    /// What the destructor of ChildProcess does: kill it, end it as terminate() does, so that it can remove its lock
    /// files, interrupt it as Ctrl+C does in a terminal, so that it can also put back what it has set aside, or let it
    /// go on.
    enum class WithoutOwner { isKilled, isTerminated, isInterrupted, goesOn };
    WithoutOwner withoutOwner = WithoutOwner::isKilled;
};

/// How a program has ended.
struct ProgramEnd
{
    bool wasStarted = false;
    /// The signal that ended it, or 0.
    int signal = 0;
    int exitCode = 0;

    bool isSuccess() const { return wasStarted && signal == 0 && exitCode == 0; }
};

/// A program that runs beside ours until it ends or this object does.
///
/// It leads a process group in a session of its own, where it has no terminal. Its pipes belong to a thread that lives
/// as long as it does, so neither a full pipe nor a flood of output holds up the window.
class ChildProcess : public QObject
{
    Q_OBJECT

public:
    /// Called on the thread of the pipes with each piece of output as it comes. It sees no object of the main thread.
    using Reader = std::function<void(const QByteArray &bytes)>;

    /// Starts the program. One that can't be started reports it through ended(), as soon as the event loop runs.
    /// Without a reader the output is thrown away.
    explicit ChildProcess(const Program &program, Reader output = {}, Reader errors = {});
    /// Kills the whole process group, unless the Program asks for another end.
    ~ChildProcess() override;

    /// Puts the bytes into the queue for the program's standard input.
    void write(const QByteArray &bytes);
    /// Closes the standard input once everything is written.
    void closeInput();
    /// Asks the process group to end, and ends it by force when it has not done so after the given time.
    void terminate(std::chrono::milliseconds grace = std::chrono::seconds(1));
    /// The same for a program with a lifeline that has started others: they may go on. It reads one byte first.
    void terminateAlone();

    bool isRunning() const { return m_isRunning; }

signals:
    /// The program has closed its standard input, so what was written is lost. Comes before ended(), if at all.
    void writeFailed();
    /// The program has ended and its output has been read. What it leaves running in its group can go on.
    void ended(const ProgramEnd &end);

private:
    struct Pipes;

    void finish(const ProgramEnd &end);

    std::shared_ptr<Pipes> m_pipes;
    bool m_isRunning = true;
};
