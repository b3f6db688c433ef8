#include "workspace/updates/AppUpdates.h"

#include "base/Timing.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"
#include "workspace/sidechat/SideChats.h"

using namespace Qt::StringLiterals;

AppUpdates::AppUpdates(Core &core, SideChats &sideChats, Chats &chats)
    : m_core(core)
    , m_sideChats(sideChats)
    , m_chats(chats)
{
    connect(&core.turn, &Turn::statusChanged, this, &AppUpdates::canRestartForUpdateChanged);
    connect(&core.account, &AccountState::authenticatingChanged, this, &AppUpdates::canRestartForUpdateChanged);
    connect(&core.window, &WindowState::layersChanged, this, &AppUpdates::canRestartForUpdateChanged);
    connect(&core.composer, &Composer::pendingImportsChanged, this, &AppUpdates::canRestartForUpdateChanged);
    connect(&sideChats, &SideChats::pendingChanged, this, &AppUpdates::canRestartForUpdateChanged);
}

void AppUpdates::start(const Updater::Files &files, std::chrono::milliseconds interval)
{
    if (m_updater)
        return;
    try {
        m_updater = Updater::create(m_core.services.http, files);
    } catch (const Problem &problem) {
        m_core.window.warn(problem.sentence());
    }
    if (!m_updater)
        return;
    m_state = State::idle;
    m_work.start(checkRegularly(interval));
}

QString AppUpdates::menuTitle() const
{
    if (ready())
        return u"Restart to update"_s;
    if (installing())
        return u"Installing update…"_s;
    return checking() ? u"Checking for updates…"_s : u"Check for Updates…"_s;
}

bool AppUpdates::canRestartForUpdate() const
{
    return !m_core.turn.isRunning() && !m_core.account.authenticating() && !m_core.window.cloning() &&
           !m_core.window.gitOpen() && m_core.composer.pendingImports().isEmpty() && !m_sideChats.hasPending();
}

void AppUpdates::performAction()
{
    if (ready() && prepareRestart()) {
        m_work.start(installAndRestart());
    } else if (m_state == State::idle) {
        // A check that runs in the background becomes the user's.
        m_manual = true;
        m_state = State::checking;
        beginCycle();
    }
}

Task<> AppUpdates::checkRegularly(std::chrono::milliseconds interval)
{
    while (true) {
        beginCycle();
        co_await delayCountingSleep(interval);
    }
}

void AppUpdates::beginCycle()
{
    if (!std::exchange(m_isInCycle, true))
        m_work.start(fetchUpdate());
}

Task<> AppUpdates::fetchUpdate()
{
    const std::optional<Update> update = co_await m_updater->check();
    if (!update) {
        tell(u"Brindlark is up to date."_s);
        dismiss();
        co_return;
    }
    if (!update->isDownloaded()) {
        m_state = State::checking;
        tell(u"Downloading update…"_s);
        co_await m_updater->download(*update);
    }
    m_release = update->release;
    m_state = State::ready;
    tell(u"Update ready. Choose Restart to update in the app menu."_s);
}

Task<> AppUpdates::installAndRestart()
{
    m_manual = true;
    m_state = State::installing;
    const bool isInstalled = co_await m_updater->install(m_release);
    // The user could go on working meanwhile, and an automation could start.
    if (isInstalled && prepareRestart())
        emit restartRequested();
    else
        m_state = State::ready;
}

// False when the restart must wait, which the user is told.
bool AppUpdates::prepareRestart()
{
    if (canRestartForUpdate())
        return m_chats.saveBeforeRestart();
    m_core.window.warn(u"Finish the current task before restarting"_s);
    return false;
}

void AppUpdates::tell(const QString &sentence)
{
    if (m_manual)
        m_core.window.notify(sentence);
}

void AppUpdates::hear(const Problem &problem)
{
    if (m_manual)
        m_core.window.warn(problem.sentence());
    dismiss();
}

void AppUpdates::dismiss()
{
    m_isInCycle = false;
    m_manual = false;
    m_state = State::idle;
}
