#pragma once

#include "workspace/account/AccountState.h"
#include "workspace/account/PromptUpdates.h"
#include "workspace/account/SignOut.h"
#include "workspace/account/TokenUse.h"
#include "workspace/approvals/AccessMode.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/approvals/UserDecisions.h"
#include "workspace/chats/Chats.h"
#include "workspace/chats/ShownChats.h"
#include "workspace/composer/Composer.h"
#include "workspace/computer/ComputerOffer.h"
#include "workspace/computer/ComputerUse.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/projects/ProjectGuard.h"
#include "workspace/Services.h"
#include "workspace/shipping/Shipping.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/turn/ActivitySteps.h"
#include "workspace/turn/AgentEvents.h"
#include "workspace/turn/ProviderPause.h"
#include "workspace/turn/Requests.h"
#include "workspace/turn/Sending.h"
#include "workspace/turn/Turn.h"
#include "workspace/turn/TurnEnding.h"
#include "workspace/turn/TurnLaunch.h"
#include "workspace/turn/TurnPreview.h"
#include "workspace/turn/TurnTools.h"
#include "workspace/window/WindowState.h"

/// Everything that is true right now, one object for each feature.
class Workspace : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(LibraryState *library READ library CONSTANT)
    Q_PROPERTY(WindowState *window READ window CONSTANT)
    Q_PROPERTY(TokenUse *tokenUse READ tokenUse CONSTANT)
    Q_PROPERTY(Approvals *approvals READ approvals CONSTANT)
    Q_PROPERTY(CurrentProject *project READ project CONSTANT)
    Q_PROPERTY(Turn *turn READ turn CONSTANT)
    Q_PROPERTY(SignOut *signOut READ signOut CONSTANT)
    Q_PROPERTY(Composer *composer READ composer CONSTANT)
    Q_PROPERTY(RightPane *pane READ pane CONSTANT)
    Q_PROPERTY(Chats *chats READ chats CONSTANT)
    Q_PROPERTY(ShownChats *shown READ shown CONSTANT)
    Q_PROPERTY(AccessMode *accessMode READ accessMode CONSTANT)
    Q_PROPERTY(UserDecisions *decisions READ decisions CONSTANT)
    Q_PROPERTY(ActivitySteps *steps READ steps CONSTANT)
    Q_PROPERTY(ComputerOffer *computerOffer READ computerOffer CONSTANT)
    Q_PROPERTY(Sending *sending READ sending CONSTANT)

public:
    explicit Workspace(const Services &services);

    LibraryState *library() { return &m_library; }
    WindowState *window() { return &m_window; }
    AccountState *account() { return &m_account; }
    TokenUse *tokenUse() { return &m_tokenUse; }
    Approvals *approvals() { return &m_approvals; }
    CurrentProject *project() { return &m_project; }
    Turn *turn() { return &m_turn; }
    SignOut *signOut() { return &m_signOut; }
    Composer *composer() { return &m_composer; }
    RightPane *pane() { return &m_pane; }
    Chats *chats() { return &m_chats; }
    ShownChats *shown() { return &m_shown; }
    AccessMode *accessMode() { return &m_accessMode; }
    UserDecisions *decisions() { return &m_decisions; }
    ActivitySteps *steps() { return &m_steps; }
    ComputerOffer *computerOffer() { return &m_computerOffer; }
    Sending *sending() { return &m_sending; }

private:
    // Each is handed some of those above it.
    LibraryState m_library;
    WindowState m_window;
    AccountState m_account;
    PromptUpdates m_promptUpdates;
    TokenUse m_tokenUse;
    ProviderPause m_pause;
    Approvals m_approvals;
    CurrentProject m_project;
    ComputerUse m_computer;
    Turn m_turn;
    SignOut m_signOut;
    Composer m_composer;
    RightPane m_pane;
    Chats m_chats;
    ShownChats m_shown;
    Shipping m_shipping;
    TurnEnding m_ending;
    ProjectGuard m_guard;
    ApprovalRouting m_routing;
    AccessMode m_accessMode;
    UserDecisions m_decisions;
    ActivitySteps m_steps;
    ComputerOffer m_computerOffer;
    TurnPreview m_turnPreview;
    AgentEvents m_events;
    TurnTools m_tools;
    TurnLaunch m_launch;
    Requests m_requests;
    Sending m_sending;
};
