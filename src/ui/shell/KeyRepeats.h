#pragma once

#include <QObject>

class QWindow;

/// Marks the repeats of a held key that Qt has taken for new presses, so that a held key never approves or sends twice.
///
/// X11 tells of a repeat as a release and a press with one timestamp. Qt sees that only when the press has already
/// arrived while it reads the release.
class KeyRepeats : public QObject
{
public:
    /// Lives as long as the window.
    explicit KeyRepeats(QWindow *window);

private:
    struct Stroke
    {
        quint32 scanCode = 0;
        quint64 time = 0;

        bool operator==(const Stroke &) const = default;
    };

    bool eventFilter(QObject *window, QEvent *event) override;

    Stroke m_released;
};
