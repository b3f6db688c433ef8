#pragma once

#include "platform/InstalledWebEngine.h"

#include <QCoreApplication>
#include <QTemporaryDir>
#include <QTimer>

#include <unistd.h>

/// The engine of the program, with a profile that goes with it. One for a test program, which outlives all its pages:
/// `services.web.real = &m_web.engine`. A test that includes this is built with the library.
struct RealWebEngine
{
    /// A script that answers once a page takes clicks and keys, which the engine drops until it has drawn some text.
    static constexpr auto untilDrawn = "while (!performance.getEntriesByName('first-contentful-paint').length)"
                                       "    await new Promise(requestAnimationFrame)";

    /// Static, because the engine writes into it until the application ends.
    static inline const QTemporaryDir folder;
    InstalledWebEngine engine{folder.filePath("Browser")};

    RealWebEngine()
    {
        // The engine takes one small step for each turn of the event loop, and QTest sleeps 10 ms between two turns.
        m_hurry.callOnTimeout([] { QCoreApplication::processEvents(QEventLoop::AllEvents, 50); });
        m_hurry.start(5);
    }

private:
    QTimer m_hurry;
    /// Before main().
    static inline const bool isPrepared = [] {
        if (geteuid() == 0)
            qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
        return true;
    }();
};
