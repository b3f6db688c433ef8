#include "engine/agent/ApprovedEdits.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "engine/agent/EditCheck.h"

#include <algorithm>

using namespace std::chrono_literals;

static constexpr std::array pauses{0ms, 15ms, 45ms, 120ms, 240ms};

void ApprovedEdits::forget(const QString &callID)
{
    m_approvals.removeIf([&](const Approval &approval) { return approval.callID == callID; });
}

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

static std::optional<SavedFile> changeOnDisk(const QString &folder, const Approval &approval)
{
    const QString &path = approval.title;
    // The agent's own list tells what changes, but not the whole text.
    if (!approval.workerRequest.isEmpty())
        return EditCheck::isThere(folder, path) ? std::optional(SavedFile{path}) : std::nullopt;
    // The agent keeps the mark at the beginning of a file, but doesn't speak of it.
    for (const QString &text : {approval.newText, QChar::ByteOrderMark + approval.newText}) {
        if (EditCheck::holds(folder, path, text.toUtf8()))
            return SavedFile{path, approval.details, text};
    }
    return std::nullopt;
}

Task<> ApprovedEdits::find(Approval approval)
{
    const std::optional<SavedFile> file = co_await inBackground(&changeOnDisk, m_folder, approval);
    if (file)
        emit saved(*file);
    endCheck();
}

void ApprovedEdits::endCheck()
{
    if (--m_checks == 0)
        emit checked();
}
