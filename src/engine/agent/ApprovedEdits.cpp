#include "engine/agent/ApprovedEdits.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "engine/agent/EditCheck.h"

#include <algorithm>

using namespace std::chrono_literals;

static constexpr std::array pauses{0ms, 15ms, 45ms, 120ms, 240ms};
static const QByteArray byteOrderMark = "\xEF\xBB\xBF";

bool ApprovedEdits::confirm(const WriteRequest &request)
{
    const QString path = EditCheck::pathInside(m_folder, request.path);
    const auto approval = std::ranges::find(std::as_const(m_approvals), path, &Approval::title);
    if (approval == m_approvals.cend())
        return false;
    ++m_checks;
    m_work.start(check(request, *approval));
    m_approvals.erase(approval);
    return true;
}

Task<> ApprovedEdits::check(WriteRequest request, Approval approval)
{
    const QByteArray content = request.content.toUtf8();
    bool isOnDisk = false;
    for (const std::chrono::milliseconds pause : pauses) {
        co_await delay(pause);
        isOnDisk = co_await inBackground(&EditCheck::holds, m_folder, approval.title, content);
        if (isOnDisk)
            break;
    }
    if (isOnDisk)
        emit saved({approval.title, approval.details, request.content});
    emit confirmed(request.id, isOnDisk);
    endCheck();
}

void ApprovedEdits::findChangeOf(const QString &callID)
{
    const auto approval = std::ranges::find(std::as_const(m_approvals), callID, &Approval::callID);
    if (approval == m_approvals.cend())
        return;
    ++m_checks;
    m_work.start(find(*approval));
    m_approvals.erase(approval);
}

Task<> ApprovedEdits::find(Approval approval)
{
    // The agent keeps the mark at the beginning of a file, but doesn't speak of it.
    const QByteArray content = approval.newText.toUtf8(), marked = byteOrderMark + content;
    if (co_await inBackground(&EditCheck::holds, m_folder, approval.title, content))
        emit saved({approval.title, approval.details, approval.newText});
    else if (co_await inBackground(&EditCheck::holds, m_folder, approval.title, marked))
        emit saved({approval.title, approval.details, QChar::ByteOrderMark + approval.newText});
    endCheck();
}

void ApprovedEdits::endCheck()
{
    if (--m_checks == 0)
        emit checked();
}
