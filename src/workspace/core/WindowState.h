#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "workspace/core/Alerts.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

class LibraryState;

/// What the window shows around the chats.
class WindowState : public QObject, public ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    // Two of its enums have the same keys.
    Q_CLASSINFO("RegisterEnumClassesUnscoped", "false")
    Q_PROPERTY(Mode mode READ mode WRITE setMode NOTIFY modeChanged)
    Q_PROPERTY(bool sidebar READ sidebar WRITE setSidebar NOTIFY sidebarChanged)
    Q_PROPERTY(bool showingAutomations READ showingAutomations WRITE showAutomations NOTIFY showingAutomationsChanged)
    Q_PROPERTY(QString error READ error NOTIFY errorChanged)
    Q_PROPERTY(QString notice READ notice NOTIFY noticeChanged)
    Q_PROPERTY(bool noticeWarns READ noticeWarns NOTIFY noticeChanged)
    Q_PROPERTY(bool creatingProject READ creatingProject WRITE setCreatingProject NOTIFY layersChanged)
    Q_PROPERTY(FooterMenu footerMenu READ footerMenu NOTIFY footerMenuChanged)
    Q_PROPERTY(bool footerMenuFades READ footerMenuFades NOTIFY footerMenuFadesChanged)
    Q_PROPERTY(bool showAccount READ showAccount WRITE setShowAccount NOTIFY layersChanged)
    Q_PROPERTY(SettingsPage settingsPage READ settingsPage WRITE setSettingsPage NOTIFY settingsPageChanged)
    Q_PROPERTY(
        bool showComputerPermissions READ showComputerPermissions WRITE setShowComputerPermissions NOTIFY layersChanged)
    Q_PROPERTY(bool gitOpen READ gitOpen WRITE setGitOpen NOTIFY layersChanged)
    Q_PROPERTY(bool cloning READ cloning WRITE setCloning NOTIFY layersChanged)
    Q_PROPERTY(bool searchOpen READ searchOpen WRITE setSearchOpen NOTIFY layersChanged)
    Q_PROPERTY(Alerts *alerts READ alerts CONSTANT)

public:
    /// The general chat without files, or the chats of projects.
    enum class Mode { chat, code };
    Q_ENUM(Mode)
    /// The popups of the sidebar's footer.
    enum class FooterMenu { none, profile, usage };
    Q_ENUM(FooterMenu)
    enum class SettingsPage { profile, usage, general, help };
    Q_ENUM(SettingsPage)

    explicit WindowState(LibraryState &library);

    Mode mode() const { return m_mode; }
    void setMode(Mode mode) { m_mode = mode; }

    bool sidebar() const { return m_sidebar; }
    void setSidebar(bool isShown);

    bool showingAutomations() const { return m_showingAutomations; }
    void showAutomations(bool isShown) { m_showingAutomations = isShown; }

    /// The lasting sentence about what went wrong.
    QString error() const { return m_error; }
    void setError(const QString &sentence);
    Q_INVOKABLE void dismissError() { setError({}); }
    void hear(const Problem &problem) override { setError(problem.sentence()); }

    /// A short sentence that disappears by itself.
    QString notice() const { return m_notice; }
    bool noticeWarns() const { return m_noticeWarns; }
    Q_INVOKABLE void notify(const QString &sentence) { showNotice(sentence, false); }
    /// A notice of something that has failed or was refused.
    Q_INVOKABLE void warn(const QString &sentence) { showNotice(sentence, true); }

    /// Tells those who can't see the window what others see by themselves. An empty sentence is not said.
    Q_INVOKABLE void say(const QString &sentence) { emit said(sentence); }

    FooterMenu footerMenu() const { return m_footerMenu; }
    /// Its last change came from toggleFooterMenu(). Any other is shown at once.
    bool footerMenuFades() const { return m_footerMenuFades; }
    Q_INVOKABLE void toggleFooterMenu(WindowState::FooterMenu menu);
    Q_INVOKABLE void closeFooterMenu();

    /// Opens the settings sheet on this page.
    Q_INVOKABLE void settings(WindowState::SettingsPage page);
    SettingsPage settingsPage() const { return m_settingsPage; }
    void setSettingsPage(SettingsPage page) { m_settingsPage = page; }

    // The overlays and sheets, each true while it is open. A later one covers an earlier one.
    bool creatingProject() const { return m_creatingProject; }
    void setCreatingProject(bool isOpen) { m_creatingProject = isOpen; }
    bool showAccount() const { return m_showAccount; }
    void setShowAccount(bool isOpen) { m_showAccount = isOpen; }
    bool showComputerPermissions() const { return m_showComputerPermissions; }
    void setShowComputerPermissions(bool isOpen) { m_showComputerPermissions = isOpen; }
    bool gitOpen() const { return m_gitOpen; }
    void setGitOpen(bool isOpen) { m_gitOpen = isOpen; }
    bool cloning() const { return m_cloning; }
    void setCloning(bool isOpen) { m_cloning = isOpen; }
    bool searchOpen() const { return m_searchOpen; }
    void setSearchOpen(bool isOpen) { m_searchOpen = isOpen; }

    /// The window has yet to show the chats for the first time. What is slow and can wait, waits.
    bool isStarting() const { return m_isStarting; }
    void setStarting(bool isStarting) { m_isStarting = isStarting; }

    /// The user has closed it, and the program goes on. Its sheets stay open.
    bool isClosed() const { return m_isClosed; }
    void setClosed(bool isClosed) { m_isClosed = isClosed; }

    /// Brings the window in front of other programs.
    void comeForward() { emit forwardRequested(); }

    Alerts *alerts() { return &m_alerts; }

signals:
    void modeChanged();
    void sidebarChanged();
    void showingAutomationsChanged();
    void errorChanged();
    void noticeChanged();
    void said(const QString &sentence);
    void footerMenuChanged();
    void footerMenuFadesChanged();
    void settingsPageChanged();
    void layersChanged();
    void startingChanged();
    void forwardRequested();

private:
    void showNotice(const QString &sentence, bool warns);
    Task<> clearNotice();

    LibraryState &m_library;
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(WindowState, Mode, m_mode, Mode::code, &WindowState::modeChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(WindowState, bool, m_sidebar, true, &WindowState::sidebarChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(
        WindowState, bool, m_showingAutomations, false, &WindowState::showingAutomationsChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, QString, m_error, &WindowState::errorChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, QString, m_notice, &WindowState::noticeChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, bool, m_noticeWarns, &WindowState::noticeChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, FooterMenu, m_footerMenu, &WindowState::footerMenuChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, bool, m_footerMenuFades, &WindowState::footerMenuFadesChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, SettingsPage, m_settingsPage, &WindowState::settingsPageChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, bool, m_creatingProject, &WindowState::layersChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, bool, m_showAccount, &WindowState::layersChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, bool, m_showComputerPermissions, &WindowState::layersChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, bool, m_gitOpen, &WindowState::layersChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, bool, m_cloning, &WindowState::layersChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, bool, m_searchOpen, &WindowState::layersChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(WindowState, bool, m_isStarting, false, &WindowState::startingChanged)
    bool m_isClosed = false;
    Alerts m_alerts;
    Scope m_work;
};
