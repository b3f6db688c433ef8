#include "engine/agent/ApprovedEdits.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "engine/agent/EditCheck.h"
#include "engine/agent/EditPatch.h"
#include "engine/files/ProjectFileSearch.h"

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
    // Else the end of the tool call will tell: the agent can announce another text than it writes.
    if (isOnDisk && take(approval))
        emit saved({approval.title, approval.details, request.content});
    emit confirmed(request.id, isOnDisk);
    endCheck();
}

bool ApprovedEdits::take(const Approval &approval)
{
    return m_approvals.removeIf([&](const Approval &other) { return other.token == approval.token; }) > 0;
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
    const std::optional<QByteArray> bytes = EditCheck::read(folder, approval.title);
    if (!bytes)
        return std::nullopt;
    const std::optional<QString> text = ProjectFileSearch::asText(*bytes);
    const auto patch = text ? EditPatch::withLinesOf(*text, EditPatch::State::after, approval.details) : std::nullopt;
    // A formatter of the project may have changed it further.
    return patch ? SavedFile{approval.title, *patch, *text} : SavedFile{approval.title};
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
