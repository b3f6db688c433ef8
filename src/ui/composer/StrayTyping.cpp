#include "ui/composer/StrayTyping.h"

#include "ui/controls/Popups.h"

#include <private/qinputmethod_p.h>
#include <QGuiApplication>
#include <QKeyEvent>
#include <qpa/qplatforminputcontext.h>
#include <QQuickWindow>

static bool writes(const QKeyEvent &key)
{
    const bool isDead = key.key() >= Qt::Key_Dead_Grave && key.key() <= Qt::Key_Dead_Longsolidusoverlay;
    return isDead || key.key() == Qt::Key_Multi_key || key.matches(QKeySequence::Paste) ||
           (!key.text().isEmpty() && key.text().front() >= u' ' && key.key() != Qt::Key_Delete &&
               !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier)));
}

// Qt offers a key to the input method only while a text has the focus.
static bool composes(const QKeyEvent &key)
{
    QPlatformInputContext *context = QInputMethodPrivate::get(QGuiApplication::inputMethod())->platformInputContext();
    return context && context->filterEvent(&key);
}

void StrayTyping::setArea(QQuickItem *area)
{
    if (area == m_area)
        return;
    if (m_area)
        m_area->removeEventFilter(this);
    m_area = area;
    if (m_area)
        m_area->installEventFilter(this);
    emit areaChanged();
}

// A key reaches the area after everything between it and the item with the focus has left it alone.
bool StrayTyping::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::KeyPress || !writes(static_cast<QKeyEvent &>(*event)) || !m_field ||
        !m_field->isVisible() || !m_field->isEnabled() || Popups::isWriting(m_field->window()->activeFocusItem()))
        return false;
    m_field->forceActiveFocus();
    if (!composes(static_cast<QKeyEvent &>(*event)))
        QCoreApplication::sendEvent(m_field, event);
    return true;
}
