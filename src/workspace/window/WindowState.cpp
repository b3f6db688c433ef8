#include "workspace/window/WindowState.h"

#include "base/Timing.h"
#include "workspace/library/LibraryState.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

WindowState::WindowState(LibraryState &library) : m_work(*this)
{
    connect(&library, &LibraryState::failed, this, &WindowState::setError);
    connect(this, &WindowState::sidebarChanged, &library, &LibraryState::saveSoon);
    library.addWhenSaving([this](Library &copy) { copy.sidebarVisible = m_sidebar; });
}

void WindowState::notify(const QString &sentence)
{
    m_notice = sentence;
    m_work.restart(u"notice"_s, clearNotice());
}

Task<> WindowState::clearNotice()
{
    co_await delay(1650ms);
    m_notice = QString();
}
