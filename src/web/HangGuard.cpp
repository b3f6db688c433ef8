/*
 * Pings the page and kills its render process if no answer stops the timer in time.
 */
#include "web/HangGuard.h"

#include "web/IsolatedWorld.h"

#include <QQuickItem>

#include <csignal>

using namespace std::chrono_literals;

static constexpr auto longestSilence = 5s;

HangGuard::HangGuard(QQuickItem &view) : m_view(view)
{
    m_silence.setSingleShot(true);
    m_silence.callOnTimeout([this] { endProcess(); });
}

void HangGuard::ask()
{
    // A running timer keeps its deadline, so repeated calls can't put off the end. The number must
    // be positive, since kill() with 0 would signal our own process group.
    if (m_silence.isActive() || process() <= 0)
        return;
    m_askedProcess = process();
    m_silence.start(longestSilence);
    QMetaObject::invokeMethod(
        &m_view, "runInWorld", Q_ARG(QString, IsolatedWorld::sourceOfPing()), Q_ARG(int, IsolatedWorld::id));
}

int HangGuard::process() const
{
    return m_view.property("renderProcessPid").toInt();
}

// The engine tells of it as of a crash, after which the load is begun again.
void HangGuard::endProcess()
{
    // The view may have got another process since, which was never asked.
    if (process() == m_askedProcess)
        kill(m_askedProcess, SIGKILL);
}
