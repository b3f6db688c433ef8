#pragma once

#include "base/Problem.h"
#include "base/Task.h"

/// Runs a task. When it throws a Problem, the second one tidies up before that is passed on: `catch` can't `co_await`.
template <class T>
Task<T> tidyingAfterFailure(Task<T> task, Task<> tidy)
{
    std::exception_ptr failure;
    try {
        co_return co_await task;
    } catch (const Problem &) {
        failure = std::current_exception();
    }
    co_await tidy;
    std::rethrow_exception(failure);
}
