#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "bench/Figures.h"

#include <QCoreApplication>

#include <functional>

// QTest::qWaitFor sleeps for 10 ms between two looks.
inline double timeUntil(const std::function<void()> &act, const std::function<bool()> &isDone)
{
    const auto start = std::chrono::steady_clock::now();
    act();
    while (!isDone()) {
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    return millisecondsSince(start);
}

/// The time of a task, which may end in a problem.
struct TimedTask final : ProblemListener
{
    QString problem;
    bool hasEnded = false;
    double time = 0;

    template <class T>
    explicit TimedTask(Task<T> task)
    {
        const auto run = [](Task<T> task, bool *hasEnded) -> Task<> {
            co_await task;
            *hasEnded = true;
        };
        Scope work(*this);
        time = timeUntil(
            [&] { work.start(run(std::move(task), &hasEnded)); }, [this] { return hasEnded || !problem.isEmpty(); });
    }

    void hear(const Problem &heard) override { problem = heard.sentence(); }
};
