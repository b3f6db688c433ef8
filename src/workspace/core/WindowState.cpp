#include "workspace/core/WindowState.h"

#include "base/Timing.h"
#include "workspace/core/LibraryState.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

WindowState::WindowState(LibraryState &library) : m_library(library), m_work(*this)
{
    connect(&library, &LibraryState::failed, this, &WindowState::setError);
    connect(&library, &LibraryState::recovered, this, [this](const QString &sentence) {
        if (error() == sentence)
            dismissError();
    });
    connect(&library, &LibraryState::opened, this, [this] {
        m_sidebar = m_library.content().sidebarVisible.value_or(m_sidebar);
        // An earlier attempt has said why the library could not be opened.
        m_error = QString();
    });
    library.addWhenSaving([this](Library &copy) { copy.sidebarVisible = m_sidebar; });
    connect(this, &WindowState::modeChanged, this, &WindowState::closeFooterMenu);
    connect(this, &WindowState::sidebarChanged, this, &WindowState::closeFooterMenu);
}

void WindowState::setSidebar(bool isShown)
{
    if (isShown == sidebar())
        return;
    m_sidebar = isShown;
    m_library.saveSoon();
}

void WindowState::toggleFooterMenu(FooterMenu menu)
{
    m_footerMenuFades = true;
    m_footerMenu = menu == footerMenu() ? FooterMenu::none : menu;
}

void WindowState::closeFooterMenu()
{
    m_footerMenuFades = false;
    m_footerMenu = FooterMenu::none;
}

void WindowState::settings(SettingsPage page)
{
    closeFooterMenu();
    m_settingsPage = page;
    m_showAccount = true;
}

void WindowState::setError(const QString &sentence)
{
    m_error = sentence;
    say(sentence);
}

void WindowState::showNotice(const QString &sentence, bool warns)
{
    m_noticeWarns = warns;
    m_notice = sentence;
    say(sentence);
    m_work.restart(u"notice"_s, clearNotice());
}

Task<> WindowState::clearNotice()
{
    co_await delay(1650ms);
    m_notice = QString();
}
