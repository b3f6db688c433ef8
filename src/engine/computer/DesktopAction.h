#pragma once

#include <QImage>
#include <QJsonObject>

#include <optional>
#include <stop_token>

/// One click, move, drag, scroll, text or key combination of the desktop tool. Points are pixels of the screen.
struct DesktopAction
{
    enum class Kind { click, doubleClick, rightClick, move, drag, scroll, type, key };

    Kind kind = Kind::click;
    QPoint start = {};
    /// Differs from the start only for a drag.
    QPoint end = {};
    /// In steps of the wheel: positive is left and up.
    QPoint steps = {};
    /// Keysyms of X: those of a text, or the one key of a combination.
    QList<quint32> symbols = {};
    QList<quint32> modifiers = {};

    /// std::nullopt for a name that is no input. Throws a Problem when the arguments don't fit it.
    static std::optional<DesktopAction> read(const QString &name, const QJsonObject &arguments);

    // All below wait for other programs, so call them in the background. They throw a Problem or a DesktopPermission.

    /// Brings the process forward and sends it the input, none of which reaches another program.
    void send(int pid, const std::stop_token &stop) const;
    static void activate(int pid);

    struct Screenshot
    {
        QImage picture;
        QRect bounds;
    };
    /// Of the front window of the process, which stays where it is.
    static Screenshot screenshot(int pid);
};
