#include "workspace/core/CurrentProject.h"

#include "base/inBackground.h"
#include "platform/FolderIdentity.h"
#include "platform/lookBriefly.h"
#include "platform/Mounts.h"
#include "platform/Paths.h"
#include "workspace/core/ApprovalState.h"
#include "workspace/core/LibraryState.h"

#include <QDir>
#include <QGuiApplication>
#include <QStandardPaths>

#include <algorithm>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

CurrentProject::CurrentProject(LibraryState &library, ApprovalState &approvals)
    : m_library(library)
    , m_approvals(approvals)
{
    library.addWhenSaving([this](Library &copy) { copy.selectedProject = folder(); });
    m_quiet.setSingleShot(true);
    m_quiet.setInterval(250ms);
    connect(&m_quiet, &QTimer::timeout, this, [this] {
        if (std::exchange(m_areFilesTouched, false))
            touchFiles();
    });
    // The user comes back from an editor or a terminal.
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state == Qt::ApplicationActive)
            touchFiles();
    });
}

DraftID CurrentProject::context() const
{
    return {m_library.content().current, folder()};
}

void CurrentProject::setFolder(const QUrl &folder)
{
    m_folder = folder;
    m_keepsAsking = false;
    checkFolder();
}

void CurrentProject::checkAgain()
{
    m_keepsAsking = m_approvals.access() == Access::ask;
    checkFolder();
}

void CurrentProject::checkFolder()
{
    m_isBeingChecked = Mounts::canHang(path());
    if (isBeingChecked()) {
        m_folderCheckPending = true;
        m_needsReconnect = false;
        m_approvals.setAccess(Access::ask);
        m_work.restart(u"access"_s, restoreRemoteAccess(path()));
    } else {
        restoreAccess();
    }
}

Task<> CurrentProject::restoreRemoteAccess(QString path)
{
    const std::optional<FolderIdentity> identity = co_await inBackground(&FolderIdentity::of, path);
    // The user may have gone elsewhere, or has used the folder already.
    if (path != this->path())
        co_return;
    if (folderCheckPending() && identity) {
        restoreAccess();
    } else if (folderCheckPending()) {
        m_folderCheckPending = false;
        m_needsReconnect = true;
    }
    m_isBeingChecked = false;
}

void CurrentProject::restoreAccess()
{
    const std::optional<Access> access = projectAccess(path());
    const bool isKnown = m_library.content().projectPermissions.contains(path());
    m_folderCheckPending = !access && !isKnown;
    m_needsReconnect = !access && isKnown;
    m_approvals.setAccess(m_keepsAsking ? Access::ask : access.value_or(Access::ask));
}

// Where people keep the files of other programs too, the first use of a folder waits until it is wanted.
static bool needsFolderSelection(const QString &path)
{
    QStringList guarded{u"/media"_s, u"/run/media"_s, u"/mnt"_s};
    for (const auto location :
        {QStandardPaths::DocumentsLocation, QStandardPaths::DesktopLocation, QStandardPaths::DownloadLocation}) {
        // Where there is no such folder, the desktop names the home folder.
        if (const QString folder = QStandardPaths::writableLocation(location); folder != QDir::homePath())
            guarded.append(folder);
    }
    return std::ranges::any_of(guarded, [&](const QString &folder) { return Paths::isInside(path, folder); });
}

bool CurrentProject::firstFolderSelection() const
{
    return needsReconnect() && !permission() && needsFolderSelection(path());
}

bool CurrentProject::isAt(const QString &path) const
{
    const QString canonical = Paths::canonical(path);
    const std::optional<ProjectPermission> known = permission();
    return canonical == QDir::cleanPath(this->path()) && (!known || known->matches(canonical));
}

std::optional<Access> CurrentProject::projectAccess(const QString &path)
{
    if (path.isEmpty())
        return Access::ask;
    const auto &permissions = m_library.content().projectPermissions;
    const auto permission = permissions.find(path);
    if (permission == permissions.end())
        return m_resolvedFolders.contains(path) || !needsFolderSelection(path) ? std::optional(Access::ask)
                                                                               : std::nullopt;
    if (!permission->matches(path))
        return {};
    m_resolvedFolders.insert(path);
    return permission->automatic ? Access::automatic : Access::ask;
}

bool CurrentProject::resolve()
{
    const auto &permissions = m_library.content().projectPermissions;
    const auto known = permissions.find(path());
    // First, because it gives up when the folder's computer doesn't answer.
    const bool answers = FolderIdentity::of(path()).has_value();
    const bool isSameFolder = answers && (known == permissions.end() || known->matches(path()));
    // A link on the way to the folder could lead elsewhere tomorrow.
    if (!isSameFolder || Paths::canonical(path()) != QDir::cleanPath(path()) || !isReadable(path())) {
        m_folderCheckPending = false;
        m_needsReconnect = true;
        return false;
    }
    rememberFolder(path());
    m_resolvedFolders.insert(path());
    restoreAccess();
    return !needsReconnect() && !folderCheckPending();
}

void CurrentProject::disconnect()
{
    m_resolvedFolders.remove(path());
    m_needsReconnect = true;
    m_approvals.setAccess(Access::ask);
    renewAccess();
}

void CurrentProject::renewAccess()
{
    m_accessContext = QUuid::createUuid();
    m_approvals.setCommandRun({});
    emit accessContextChanged();
}

std::optional<ProjectPermission> CurrentProject::permission() const
{
    const auto &permissions = m_library.content().projectPermissions;
    const auto permission = permissions.find(path());
    return permission == permissions.end() ? std::nullopt : std::optional(*permission);
}

void CurrentProject::rememberFolder(const QString &path)
{
    if (m_library.content().projectPermissions.value(path).matches(path))
        return;
    auto &permissions = m_library.changeOutsideChats().projectPermissions;
    permissions.remove(path);
    if (const auto permission = ProjectPermission::of(path))
        permissions[path] = *permission;
    m_resolvedFolders.insert(path);
}

void CurrentProject::touchFiles()
{
    if (m_quiet.isActive()) {
        m_areFilesTouched = true;
        return;
    }
    m_quiet.start();
    emit filesChanged();
}
