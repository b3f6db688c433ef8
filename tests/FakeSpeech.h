#pragma once

#include "base/Problem.h"
#include "base/Waiting.h"
#include "engine/dictation/Speech.h"

#include <QPointer>
#include <QScopeGuard>

/// A microphone into which the test speaks. What it says arrives when the event loop runs next.
class FakeSpeech final : public Speech
{
public:
    struct Result
    {
        QString words;
        bool isFinal = false;
        QString failure = {};
    };

    bool isListening() const { return m_listenerCount > 0; }
    void say(const Result &result)
    {
        m_result = result;
        if (m_next)
            m_next->wake();
    }

    Task<> listen(Listener heard) override
    {
        ++m_listenerCount;
        const auto close = qScopeGuard([this] { --m_listenerCount; });
        for (Result result; !result.isFinal;) {
            Waiting next;
            m_next = &next;
            co_await next;
            result = m_result;
            if (!result.words.isEmpty())
                heard(result.words);
            if (!result.failure.isEmpty())
                throw Problem(result.failure);
        }
    }

private:
    int m_listenerCount = 0;
    Result m_result;
    QPointer<Waiting> m_next;
};
