#include "workspace/changes/LiveSummary.h"

#include "base/Timing.h"

#include <QDeadlineTimer>
#include <QScopedValueRollback>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// Refreshes that follow each other more closely lead to one inspection.
static constexpr auto quietTime = 180ms;
// Longer than git takes when it has no file to read.
static constexpr auto slowTime = 1s;

void LiveSummary::componentComplete()
{
    connect(m_changes, &Changes::outdated, this, &LiveSummary::reload);
    connect(this, &LiveSummary::activeChanged, this, &LiveSummary::reload);
    reload();
}

void LiveSummary::reload()
{
    const bool isSameRoot = std::exchange(m_root, m_changes->root()) == m_root;
    const bool isSameBase = std::exchange(m_base, base()) == m_base;
    const bool isWanted = m_isActive && !m_root.isEmpty();
    if (isWanted && isSameRoot && isSameBase && m_isInspecting) {
        m_isOutdated = true;
        return;
    }
    if (!isWanted || !isSameRoot)
        m_work.stop();
    if (!isSameRoot) {
        m_wasSlow = false;
        show(std::nullopt);
    }
    if (isWanted)
        m_work.restart(u"inspection"_s, load(m_isLoaded && isSameBase));
}

Task<> LiveSummary::load(bool waitsFirst)
{
    if (waitsFirst)
        co_await delay(quietTime);
    FileSummary summary;
    const QDeadlineTimer slow(slowTime);
    {
        const QScopedValueRollback inspecting(m_isInspecting, true);
        const GitChanges::Inspection inspection{
            m_root, m_changes->reviewFiles(), m_changes->savedEdits(), m_isForReview, m_base};
        m_isOutdated = false;
        summary = co_await GitChanges::inspect(inspection);
    }
    // Only once, because it can be slow for another reason.
    const bool isSlow = summary.branch && slow.hasExpired();
    if (!std::exchange(m_wasSlow, isSlow) && isSlow)
        m_work.restart(u"refresh"_s, GitChanges::refreshIndex(m_root));
    show(summary);
    if (m_isOutdated)
        reload();
}

void LiveSummary::show(const std::optional<FileSummary> &summary)
{
    if (summary.has_value() != m_isLoaded || (summary && *summary != m_summary)) {
        m_isLoaded = summary.has_value();
        m_summary = summary.value_or(FileSummary());
        adoptSummary();
        emit summaryChanged();
    }
    if (m_isLoaded)
        emit reloaded();
}

QString LiveSummary::fileCountText() const
{
    return fileCount() == 1 ? u"1 file"_s : u"%1 files"_s.arg(fileCount());
}
