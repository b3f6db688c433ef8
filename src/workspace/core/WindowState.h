#pragma once

#include "base/Problem.h"
#include "base/Scope.h"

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
    Q_PROPERTY(Mode mode READ mode WRITE setMode NOTIFY modeChanged)
    Q_PROPERTY(bool sidebar READ sidebar WRITE setSidebar NOTIFY sidebarChanged)
    Q_PROPERTY(bool showingAutomations READ showingAutomations WRITE showAutomations NOTIFY showingAutomationsChanged)
    Q_PROPERTY(QString error READ error NOTIFY errorChanged)
    Q_PROPERTY(QString notice READ notice NOTIFY noticeChanged)

public:
    /// The general chat without files, or the chats of projects.
    enum Mode { chat, code };
    Q_ENUM(Mode)

    explicit WindowState(LibraryState &library);

    Mode mode() const { return m_mode; }
    void setMode(Mode mode) { m_mode = mode; }

    bool sidebar() const { return m_sidebar; }
    void setSidebar(bool isShown);

    bool showingAutomations() const { return m_showingAutomations; }
    void showAutomations(bool isShown) { m_showingAutomations = isShown; }

    /// The lasting sentence about what went wrong.
    QString error() const { return m_error; }
    void setError(const QString &sentence) { m_error = sentence; }
    void hear(const Problem &problem) override { setError(problem.sentence()); }

    /// A short sentence that goes by itself.
    QString notice() const { return m_notice; }
    Q_INVOKABLE void notify(const QString &sentence);

signals:
    void modeChanged();
    void sidebarChanged();
    void showingAutomationsChanged();
    void errorChanged();
    void noticeChanged();

private:
    Task<> clearNotice();

    LibraryState &m_library;
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(WindowState, Mode, m_mode, code, &WindowState::modeChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(WindowState, bool, m_sidebar, true, &WindowState::sidebarChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(
        WindowState, bool, m_showingAutomations, false, &WindowState::showingAutomationsChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, QString, m_error, &WindowState::errorChanged)
    Q_OBJECT_BINDABLE_PROPERTY(WindowState, QString, m_notice, &WindowState::noticeChanged)
    Scope m_work;
};
