#pragma once

#include "base/Problem.h"
#include "base/Scope.h"

#include <QTest>

/// A call that runs while the test plays the user.
class Pending final : ProblemListener
{
public:
    explicit Pending(Task<QString> call) { m_work.start(keep(std::move(call))); }

    bool hasEnded() const { return m_outcome.has_value(); }
    /// Waits for its text. The sentence of a Problem comes after "Problem: ".
    QString outcome()
    {
        return QTest::qWaitFor([this] { return hasEnded(); }, 20'000) ? *m_outcome : QStringLiteral("No end.");
    }

private:
    Task<> keep(Task<QString> call) { m_outcome = co_await call; }
    void hear(const Problem &problem) override { m_outcome = "Problem: " + problem.sentence(); }

    std::optional<QString> m_outcome;
    Scope m_work{*this};
};
