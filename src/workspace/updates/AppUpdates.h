#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/updates/Updater.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

class Chats;
class SideChats;
struct Core;

/// Fetches the next version of the program unasked, and installs it when the user asks and nothing would be lost.
class AppUpdates : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool enabled READ enabled NOTIFY stateChanged)
    Q_PROPERTY(bool checking READ checking NOTIFY stateChanged)
    Q_PROPERTY(bool ready READ ready NOTIFY stateChanged)
    Q_PROPERTY(bool installing READ installing NOTIFY stateChanged)
    Q_PROPERTY(QString menuTitle READ menuTitle NOTIFY stateChanged)
    Q_PROPERTY(bool canRestartForUpdate READ canRestartForUpdate NOTIFY canRestartForUpdateChanged)

public:
    AppUpdates(Core &core, SideChats &sideChats, Chats &chats);

    /// Checks now and after each interval, if the program was released with a feed. Once that runs it does nothing.
    void start(const Updater::Files &files = {}, std::chrono::milliseconds interval = std::chrono::hours(24));

    bool enabled() const { return m_state != State::off; }
    /// The user's check or a download is under way.
    bool checking() const { return m_state == State::checking; }
    bool ready() const { return m_state == State::ready; }
    /// From the question for the password to the restart, which can be a minute.
    bool installing() const { return m_state == State::installing; }
    QString menuTitle() const;
    bool canRestartForUpdate() const;

    /// Installs the update that is ready and restarts, or else checks for one.
    Q_INVOKABLE void performAction();

signals:
    void stateChanged();
    void canRestartForUpdateChanged();
    /// The new version is installed and everything is saved.
    void restartRequested();

private:
    enum class State { off, idle, checking, ready, installing };

    Task<> checkRegularly(std::chrono::milliseconds interval);
    void beginCycle();
    Task<> fetchUpdate();
    Task<> installAndRestart();
    bool prepareRestart();
    void tell(const QString &sentence);
    void hear(const Problem &problem) override;
    void dismiss();

    Core &m_core;
    SideChats &m_sideChats;
    Chats &m_chats;
    std::unique_ptr<Updater> m_updater;
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(AppUpdates, State, m_state, State::off, &AppUpdates::stateChanged)
    /// From the beginning of a check to the restart, or to dismiss().
    bool m_isInCycle = false;
    /// The user has asked, and so is told how the cycle goes.
    bool m_manual = false;
    Release m_release;
    Scope m_work{*this};
};
