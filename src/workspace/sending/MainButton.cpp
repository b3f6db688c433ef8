#include "workspace/sending/Sending.h"

#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"

ComposerAction Sending::composerAction() const
{
    const bool isRunning = m_core.turn.isRunning();
    if (m_core.turn.inBackground())
        return ComposerAction::showRun;
    if (m_core.composer.sendsAfterImport())
        return ComposerAction::cancelPending;
    if (isRunning && (!hasDraft() || !canSteer()))
        return ComposerAction::stop;
    // A pause keeps only from steering. A new turn may be tried: that tells the user why it doesn't begin.
    if (!hasDraft() || isOccupied() || (isRunning && isModelPaused()))
        return ComposerAction::disabledSend;
    return ComposerAction::send;
}

void Sending::watchComposerAction()
{
    const auto changed = &Sending::composerActionChanged;
    connect(this, &Sending::canSteerChanged, this, changed);
    connect(&m_core.composer, &Composer::draftChanged, this, changed);
    connect(&m_core.composer, &Composer::sendsAfterImportChanged, this, changed);
    connect(&m_core.account, &AccountState::authenticatingChanged, this, changed);
    connect(&m_core.project, &CurrentProject::pickingChanged, this, changed);
    connect(&m_core.pause, &ProviderPause::changed, this, changed);
}

void Sending::runComposerAction()
{
    switch (composerAction()) {
    case ComposerAction::send:
        return send();
    case ComposerAction::disabledSend:
        return;
    case ComposerAction::cancelPending:
        return m_core.composer.sendAfterImport({});
    case ComposerAction::stop:
        return m_core.turn.interrupt();
    case ComposerAction::showRun:
        return m_chats.showRun();
    }
}
