#include "workspace/sending/HeadStart.h"

#include "platform/Mounts.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"
#include "workspace/sending/TurnLaunch.h"

#include <QFileInfo>

using namespace std::chrono_literals;

HeadStart::HeadStart(Core &core, Chats &chats, TurnLaunch &launch) : m_core(core), m_chats(chats), m_launch(launch)
{
    m_begin.setSingleShot(true);
    m_begin.setInterval(50ms);
    m_end.setSingleShot(true);
    m_end.setInterval(5min);
    const Draft *message = core.composer.message();
    connect(message, &Draft::textChanged, &m_begin, [this] {
        // Who types on doesn't put it off.
        if (!m_begin.isActive())
            m_begin.start();
    });
    // Nobody has typed that.
    connect(message, &Draft::replaced, &m_begin, &QTimer::stop);
    connect(&m_begin, &QTimer::timeout, this, &HeadStart::followTyping);
    connect(&m_end, &QTimer::timeout, &core.turn, &Turn::endAgent);
    connect(&launch, &TurnLaunch::launched, &m_end, &QTimer::stop);
}

void HeadStart::followTyping()
{
    // One that has failed stays too, or each letter would start another.
    if (!m_core.turn.agent() && isUseful()) {
        const ThreadInfo *chat = m_core.library.currentChat();
        m_launch.prepare({
            .chat = chat ? *chat : ThreadInfo{.id = m_chats.nextChat(), .folder = m_core.project.folder()},
            .prompt = {},
            .model = m_core.composer.codeModel(),
            .effort = m_core.composer.effort(),
        });
        m_end.start();
    } else if (m_end.isActive()) {
        m_end.start();
    }
}

bool HeadStart::isUseful() const
{
    // With full access the agent runs what the project names, so it waits for the message. What is shared is so for one
    // message, which gets an agent of its own.
    const bool canWait = m_core.approvals.access() == Access::full || m_core.computer.isWindowShared();
    const QString path = m_core.project.path();
    return !canWait && !m_core.turn.isRunning() && !m_core.account.authenticating() &&
           !m_core.composer.draft().trimmed().isEmpty() && !path.isEmpty() && !m_core.project.needsReconnect() &&
           !m_core.project.folderCheckPending() && !Mounts::canHang(path) && QFileInfo(path).isReadable() &&
           m_core.project.isAt(path);
}
