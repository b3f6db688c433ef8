#pragma once

#include <QHash>
#include <QImage>
#include <QSet>
#include <QStringList>

#include <optional>

struct xcb_connection_t;

/// A connection of our own to the X server, to see the windows of other programs. It is not open in a Wayland session,
/// where X knows only some of them.
///
/// Every call waits for the server, so this belongs on a worker thread. Places and sizes are in the server's pixels.
class XDisplay
{
public:
    using Id = quint32;

    /// A normal window or a dialog.
    struct Window
    {
        Id id = 0;
        /// As the server knows it. What a window says of its process can be anything.
        int pid = 0;
        QString title;
        /// What it calls its application, the most telling name first.
        QStringList classes;
        /// Without frame and shadow. Empty unless it is on the screen.
        QRect bounds;
    };

    XDisplay();
    ~XDisplay();
    Q_DISABLE_COPY(XDisplay)

    bool isOpen() const { return m_root != 0; }
    bool canSendInput() const;
    bool canCapture() const;

    /// The topmost first.
    QList<Window> windows();
    /// Those that show panels, or the desktop behind all windows.
    QSet<int> desktopProcesses();
    /// The topmost one that is on the screen.
    std::optional<Window> frontWindowOf(int pid);
    /// Also what other windows cover of it, and with the menus that its process has open there. Null when it has gone.
    QImage capture(const Window &window);

    /// Asks the window manager to bring the process forward. False when it has no window.
    bool activate(int pid);
    /// The window that gets the keys.
    Id focus();
    /// 0 when the window has gone or lies on another computer.
    int processOf(Id window);
    bool isTopmostAt(const QPoint &point, int pid);
    /// Whatever is typed or clicked now goes to a program that has grabbed the device, and it is no menu of this
    /// process.
    bool isKeyboardTaken(int pid);
    bool isPointerTaken(int pid);
    /// A program, usually the window manager, gets this key whichever window has the focus. Takes a mask of modifiers.
    bool isGlobalShortcut(quint8 keyCode, quint16 modifiers);

    enum class Answer { caughtUp, cannotTell, silent };
    /// Waits until the process has handled all that was sent to it, at most for 2 s.
    Answer waitFor(int pid);

    xcb_connection_t *connection() const { return m_connection; }
    Id root() const { return m_root; }

private:
    Id atom(const QByteArray &name);
    QByteArray bytesOf(Id window, const QByteArray &property);
    QList<quint32> numbersOf(Id window, const QByteArray &property);
    QList<Id> clients();
    bool hasType(Id window, const QByteArrayList &types);
    QRect outerBoundsOf(Id window);
    QMargins shadowOf(Id window);
    QList<Id> topLevelWindows();
    bool isMenu(Id window);
    bool hasMenuOnTop(int pid);
    QImage contentOf(Id window, const QRect &part);
    Id hiddenWindow();
    void sendMessage(
        Id receiver, quint32 mask, Id window, const QByteArray &type, const std::array<quint32, 5> &values);

    xcb_connection_t *m_connection = nullptr;
    Id m_root = 0;
    Id m_hiddenWindow = 0;
    quint32 m_pingCount = 0;
    QHash<QByteArray, Id> m_atoms;
};
