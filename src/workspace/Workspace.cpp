#include "workspace/Workspace.h"

#include "workspace/account/UserAccount.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/attachments/Attachments.h"
#include "workspace/browser/Browser.h"
#include "workspace/changes/Changes.h"
#include "workspace/chats/Chats.h"
#include "workspace/computer/Computer.h"
#include "workspace/dictation/Dictation.h"
#include "workspace/files/Files.h"
#include "workspace/git/Git.h"
#include "workspace/preview/Preview.h"
#include "workspace/projects/Projects.h"
#include "workspace/replies/Replies.h"
#include "workspace/schedule/Schedule.h"
#include "workspace/sending/Sending.h"
#include "workspace/shipping/Shipping.h"
#include "workspace/sidechat/SideChats.h"
#include "workspace/sponsor/Sponsors.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/tools/Tools.h"
#include "workspace/transcript/Transcript.h"
#include "workspace/updates/AppUpdates.h"

Workspace::Workspace(const Services &services)
    : m_core{services}
    , m_account(std::make_unique<UserAccount>(m_core))
    , m_tools(std::make_unique<Tools>(m_core))
    , m_approvals(std::make_unique<Approvals>(m_core))
    , m_sideChats(std::make_unique<SideChats>(m_core))
    , m_dictation(std::make_unique<Dictation>(m_core, *m_sideChats->chatSession()))
    , m_pane(std::make_unique<RightPane>(m_core, *m_sideChats))
    , m_preview(std::make_unique<Preview>(m_core, *m_pane))
    , m_browser(std::make_unique<Browser>(m_core, *m_tools->table(), *m_pane, *m_preview->site()))
    , m_files(std::make_unique<Files>(m_core, *m_pane, *m_preview->site()))
    , m_git(std::make_unique<Git>(m_core))
    , m_changes(std::make_unique<Changes>(m_core, *m_pane))
    , m_chats(std::make_unique<Chats>(m_core, *m_tools->prompts(), *m_approvals->mode(), *m_sideChats, *m_pane))
    , m_projects(std::make_unique<Projects>(m_core, *m_pane, *m_preview->site(), *m_git->clone(), *m_chats))
    , m_attachments(std::make_unique<Attachments>(m_core, *m_pane))
    , m_replies(std::make_unique<Replies>(m_core))
    , m_transcript(std::make_unique<Transcript>(m_core, *m_tools->prompts(), *m_pane, *m_chats, *m_projects->list()))
    , m_computer(std::make_unique<Computer>(m_core, *m_tools->table()))
    , m_shipping(std::make_unique<Shipping>(m_core, *m_tools->prompts()))
    , m_sending(std::make_unique<Sending>(m_core, *m_tools->table(), *m_approvals->routing(), *m_pane,
          *m_preview->site(), *m_chats, *m_projects->choice(), m_computer->sharing(), *m_shipping))
    , m_schedule(std::make_unique<Schedule>(
          m_core, *m_tools->table(), *m_git, *m_chats, *m_projects->list(), m_sending->launch()))
    , m_sponsors(std::make_unique<Sponsors>(m_core, *m_account, *m_tools->prompts(), *m_pane, m_sending->launch()))
    , m_updates(std::make_unique<AppUpdates>(m_core, *m_sideChats, *m_chats))
{
}

Workspace::~Workspace() = default;

// Here the types of its properties are complete.
#include "moc_Workspace.cpp"
