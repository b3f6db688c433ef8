#include "workspace/git/CloneState.h"

#include "engine/git/GitRepository.h"
#include "platform/FileDialogs.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

CloneState::CloneState(Core &core) : m_core(core), m_work(core.window)
{
    connect(&core.window, &WindowState::layersChanged, this, &CloneState::followSheet);
}

void CloneState::choose()
{
    if (m_isShown && canChoose())
        m_work.restart(u"clone"_s, cloneToChosenFolder(address().trimmed()));
}

static QString suggestedFolderName(const QString &address)
{
    const QString name = address.section(u'/', -1, -1, QString::SectionSkipEmpty);
    return name.endsWith(".git"_L1) ? name.chopped(4) : name;
}

Task<> CloneState::cloneToChosenFolder(QString address)
{
    const FileQuestion question{
        .message = u"Choose a new folder for this repository."_s,
        .button = u"Clone"_s,
        .start = suggestedFolderName(address),
    };
    const QString destination = co_await m_core.services.dialogs.askWhereToSave(question);
    if (destination.isEmpty())
        co_return;
    m_busy = true;
    m_failure = QString();
    try {
        co_await GitRepository::clone(address, destination);
        emit cloned(QUrl::fromLocalFile(destination));
        m_core.window.setCloning(false);
    } catch (const Problem &problem) {
        m_failure = problem.sentence();
    }
    m_busy = false;
}

void CloneState::followSheet()
{
    if (m_isShown == m_core.window.cloning())
        return;
    m_isShown = !m_isShown;
    // A clone runs to its end, whatever becomes of the sheet.
    if (m_busy)
        return;
    m_work.stop();
    m_address = QString();
    m_failure = QString();
}
