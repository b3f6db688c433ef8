#include "ui/shell/KeyRepeats.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QWindow>

KeyRepeats::KeyRepeats(QWindow *window) : QObject(window)
{
    window->installEventFilter(this);
}

bool KeyRepeats::eventFilter(QObject *window, QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type != QEvent::KeyRelease && type != QEvent::ShortcutOverride && type != QEvent::KeyPress)
        return false;
    const auto *key = static_cast<QKeyEvent *>(event);
    const Stroke stroke{key->nativeScanCode(), key->timestamp()};
    if (type == QEvent::KeyRelease) {
        m_released = stroke;
        return false;
    }
    // Without a scan code the event has not come from a keyboard.
    if (key->isAutoRepeat() || stroke.scanCode == 0 || stroke != m_released)
        return false;

    // Accepted, a ShortcutOverride keeps the key from every Shortcut. The KeyPress follows.
    event->accept();
    if (type == QEvent::KeyPress) {
        QKeyEvent repeat(type, key->key(), key->modifiers(), stroke.scanCode, key->nativeVirtualKey(),
            key->nativeModifiers(), key->text(), true);
        QCoreApplication::sendEvent(window, &repeat);
    }
    return true;
}
