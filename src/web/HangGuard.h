#pragma once

#include <QTimer>

class QQuickItem;

/// Ends the process of a page that is to be left and does not answer. The engine would hand the next document to the
/// same process, so a page in an endless loop could never be reloaded.
///
/// Other pages of the process hang with it, and are loaded anew, too.
class HangGuard
{
public:
    /// The view is a QuietView, and outlives the guard.
    explicit HangGuard(QQuickItem &view);

    /// Asks the page for a sign of life.
    void ask();
    void noteAnswer() { m_silence.stop(); }

private:
    int process() const;
    void endProcess();

    QQuickItem &m_view;
    int m_askedProcess = 0;
    QTimer m_silence;
};
