#pragma once

#include "platform/Descriptor.h"

#include <functional>
#include <span>

/// The descriptor of the lifeline, when there is one.
inline constexpr int lifelineNumber = 3;

/// The process that started us, which may ask us to end at any moment.
class Caller
{
public:
    /// Splits this process in two. The one that the caller knows only waits, and returns the exit status of the other,
    /// which does the work in a session of its own. So the work can tidy up even when the caller uses SIGKILL.
    static int serve(bool hasLifeline, const std::function<int(Caller &)> &work);

    /// Waits until one of the descriptors is readable. False when the caller wants the end first.
    bool waitFor(std::span<const Descriptor> descriptors);
    bool waitFor(const Descriptor &one) { return waitFor({&one, 1}); }
    /// True when only the program shall end, and not what it has started.
    bool wantsProgramAlone() const { return m_wantsProgramAlone; }

private:
    Caller(Descriptor known, Descriptor lifeline) : m_known(std::move(known)), m_lifeline(std::move(lifeline)) {}

    /// A pipe whose other end is held by the process that the caller started.
    Descriptor m_known;
    Descriptor m_lifeline;
    bool m_wantsProgramAlone = false;
};
