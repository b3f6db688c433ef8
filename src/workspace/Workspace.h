#pragma once

#include "workspace/core/Core.h"

#include <memory>

class AppUpdates;
class Approvals;
class Attachments;
class Browser;
class Changes;
class Chats;
class Computer;
class Dictation;
class Files;
class Git;
class Preview;
class Projects;
class Replies;
class RightPane;
class Schedule;
class Sending;
class Shipping;
class SideChats;
class Sponsors;
class Tools;
class Transcript;
class UserAccount;

/// Everything that is true right now: the core, and the front of each feature's folder.
///
/// It includes no feature, because everything that includes it would be compiled again after a change of any of them.
class Workspace : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(Preferences *preferences READ preferences CONSTANT)
    Q_PROPERTY(LibraryState *library READ library CONSTANT)
    Q_PROPERTY(WindowState *window READ window CONSTANT)
    Q_PROPERTY(CurrentProject *project READ project CONSTANT)
    Q_PROPERTY(Turn *turn READ turn CONSTANT)
    Q_PROPERTY(Composer *composer READ composer CONSTANT)

    Q_PROPERTY(UserAccount *account READ account CONSTANT)
    Q_PROPERTY(Tools *tools READ tools CONSTANT)
    Q_PROPERTY(Approvals *approvals READ approvals CONSTANT)
    Q_PROPERTY(SideChats *sideChats READ sideChats CONSTANT)
    Q_PROPERTY(Dictation *dictation READ dictation CONSTANT)
    Q_PROPERTY(RightPane *pane READ pane CONSTANT)
    Q_PROPERTY(Browser *browser READ browser CONSTANT)
    Q_PROPERTY(Preview *preview READ preview CONSTANT)
    Q_PROPERTY(Files *files READ files CONSTANT)
    Q_PROPERTY(Git *git READ git CONSTANT)
    Q_PROPERTY(Changes *changes READ changes CONSTANT)
    Q_PROPERTY(Chats *chats READ chats CONSTANT)
    Q_PROPERTY(Projects *projects READ projects CONSTANT)
    Q_PROPERTY(Attachments *attachments READ attachments CONSTANT)
    Q_PROPERTY(Replies *replies READ replies CONSTANT)
    Q_PROPERTY(Transcript *transcript READ transcript CONSTANT)
    Q_PROPERTY(Computer *computer READ computer CONSTANT)
    Q_PROPERTY(Sending *sending READ sending CONSTANT)
    Q_PROPERTY(Schedule *schedule READ schedule CONSTANT)
    Q_PROPERTY(Sponsors *sponsors READ sponsors CONSTANT)
    Q_PROPERTY(AppUpdates *updates READ updates CONSTANT)

public:
    explicit Workspace(const Services &services);
    ~Workspace() override;

    Core &core() { return m_core; }
    Preferences *preferences() { return &m_core.preferences; }
    LibraryState *library() { return &m_core.library; }
    WindowState *window() { return &m_core.window; }
    CurrentProject *project() { return &m_core.project; }
    Turn *turn() { return &m_core.turn; }
    Composer *composer() { return &m_core.composer; }

    UserAccount *account() { return m_account.get(); }
    Tools *tools() { return m_tools.get(); }
    Approvals *approvals() { return m_approvals.get(); }
    SideChats *sideChats() { return m_sideChats.get(); }
    Dictation *dictation() { return m_dictation.get(); }
    RightPane *pane() { return m_pane.get(); }
    Browser *browser() { return m_browser.get(); }
    Preview *preview() { return m_preview.get(); }
    Files *files() { return m_files.get(); }
    Git *git() { return m_git.get(); }
    Changes *changes() { return m_changes.get(); }
    Chats *chats() { return m_chats.get(); }
    Projects *projects() { return m_projects.get(); }
    Attachments *attachments() { return m_attachments.get(); }
    Replies *replies() { return m_replies.get(); }
    Transcript *transcript() { return m_transcript.get(); }
    Computer *computer() { return m_computer.get(); }
    Sending *sending() { return m_sending.get(); }
    Schedule *schedule() { return m_schedule.get(); }
    Sponsors *sponsors() { return m_sponsors.get(); }
    AppUpdates *updates() { return m_updates.get(); }

private:
    Core m_core;
    // Each is handed some of those above it.
    std::unique_ptr<UserAccount> m_account;
    std::unique_ptr<Tools> m_tools;
    std::unique_ptr<Approvals> m_approvals;
    std::unique_ptr<SideChats> m_sideChats;
    std::unique_ptr<Dictation> m_dictation;
    std::unique_ptr<RightPane> m_pane;
    std::unique_ptr<Preview> m_preview;
    std::unique_ptr<Browser> m_browser;
    std::unique_ptr<Files> m_files;
    std::unique_ptr<Git> m_git;
    std::unique_ptr<Changes> m_changes;
    std::unique_ptr<Chats> m_chats;
    std::unique_ptr<Projects> m_projects;
    std::unique_ptr<Attachments> m_attachments;
    std::unique_ptr<Replies> m_replies;
    std::unique_ptr<Transcript> m_transcript;
    std::unique_ptr<Computer> m_computer;
    std::unique_ptr<Shipping> m_shipping;
    std::unique_ptr<Sending> m_sending;
    std::unique_ptr<Schedule> m_schedule;
    std::unique_ptr<Sponsors> m_sponsors;
    std::unique_ptr<AppUpdates> m_updates;
};
