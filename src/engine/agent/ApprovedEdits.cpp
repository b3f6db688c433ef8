#include "engine/agent/ApprovedEdits.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "engine/agent/EditCheck.h"

using namespace std::chrono_literals;

static constexpr std::array pauses{0ms, 15ms, 45ms, 120ms, 240ms};
static const QByteArray byteOrderMark = "\xEF\xBB\xBF";

void ApprovedEdits::allow(const Approval &approval)
{
    m_approvals.insert(approval.title, approval);
}

void ApprovedEdits::forget(const Approval &approval)
{
    m_approvals.remove(approval.title);
}

bool ApprovedEdits::confirm(const WriteRequest &request)
{
    const auto approval = m_approvals.constFind(EditCheck::pathInside(m_folder, request.path));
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
    for (auto approval = m_approvals.cbegin(); approval != m_approvals.cend(); ++approval) {
        if (approval->callID != callID)
            continue;
        ++m_checks;
        m_work.start(find(*approval));
        m_approvals.erase(approval);
        return;
    }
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
