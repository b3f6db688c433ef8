#include "workspace/core/WindowState.h"

#include "base/Timing.h"
#include "workspace/core/LibraryState.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

WindowState::WindowState(LibraryState &library) : m_library(library), m_work(*this)
{
    connect(&library, &LibraryState::failed, this, &WindowState::setError);
    connect(&library, &LibraryState::opened, this, [this] {
        m_sidebar = m_library.content().sidebarVisible.value_or(m_sidebar);
        // An earlier attempt has said why the library could not be opened.
        m_error = QString();
    });
    library.addWhenSaving([this](Library &copy) { copy.sidebarVisible = m_sidebar; });
}

void WindowState::setSidebar(bool isShown)
{
    if (isShown == sidebar())
        return;
    m_sidebar = isShown;
    m_library.saveSoon();
}

void WindowState::showNotice(const QString &sentence, bool warns)
{
    m_noticeWarns = warns;
    m_notice = sentence;
    m_work.restart(u"notice"_s, clearNotice());
}

Task<> WindowState::clearNotice()
{
    co_await delay(1650ms);
    m_notice = QString();
}
