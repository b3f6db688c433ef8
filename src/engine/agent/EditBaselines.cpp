#include "engine/agent/EditBaselines.h"

#include "platform/Paths.h"

#include <QDir>

#include <algorithm>

#include <sys/stat.h>

EditBaselines::FileState EditBaselines::stateOf(const QString &path)
{
    struct stat status;
    if (stat(QFile::encodeName(path).constData(), &status) != 0)
        return {};
    return {qint64(status.st_ino), status.st_size, status.st_ctim.tv_sec, status.st_ctim.tv_nsec};
}

void EditBaselines::note(const QString &callID, const QString &path)
{
    if (callID.isEmpty() || path.isEmpty() || m_calls.contains(callID))
        return;
    const QString file = Paths::canonical(QDir(m_folder).absoluteFilePath(path));
    m_calls.insert(callID, {file, std::nullopt});
    takeBaselines(file);
}

bool EditBaselines::isOutdated(const QString &callID) const
{
    const Call call = m_calls.value(callID);
    return call.baseline && *call.baseline != stateOf(call.path);
}

void EditBaselines::allow(const QString &callID)
{
    const auto allowed = m_calls.find(callID);
    if (allowed == m_calls.end())
        return;
    allowed->isAllowed = true;
    for (Call &call : m_calls) {
        if (call.path == allowed->path)
            call.baseline.reset();
    }
}

void EditBaselines::end(const QString &callID)
{
    if (const Call ended = m_calls.take(callID); ended.isAllowed)
        takeBaselines(ended.path);
}

void EditBaselines::takeBaselines(const QString &path)
{
    if (std::ranges::any_of(m_calls, [&](const Call &call) { return call.path == path && call.isAllowed; }))
        return;
    for (Call &call : m_calls) {
        if (call.path == path && !call.baseline)
            call.baseline = stateOf(path);
    }
}
