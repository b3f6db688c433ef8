/*
 * Creates an object from a component and keeps its size in step with this item. Each change of a
 * property discards the old object and makes a new one through `remake()`, which waits until this
 * item is complete. Sizes go down through `giveSize()` and wishes come up through
 * `takeImplicitSize()`.
 */
#include "ui/controls/Lazy.h"

#include <QQmlContext>
#include <QQmlInfo>

void Lazy::setActive(bool isActive)
{
    if (std::exchange(m_active, isActive) == isActive)
        return;
    remake();
    emit activeChanged();
}

void Lazy::setSourceComponent(QQmlComponent *component)
{
    if (std::exchange(m_component, component) == component)
        return;
    remake();
    emit sourceComponentChanged();
}

void Lazy::componentComplete()
{
    QQuickItem::componentComplete();
    remake();
}

void Lazy::geometryChange(const QRectF &now, const QRectF &before)
{
    giveSize();
    QQuickItem::geometryChange(now, before);
}

void Lazy::remake()
{
    if (!isComponentComplete())
        return;
    discard();
    if (m_active && m_component)
        make();
    takeImplicitSize();
    emit itemChanged();
    if (m_made)
        emit loaded();
}

void Lazy::discard()
{
    if (!m_made)
        return;
    // First, so that the dying item can't change our implicit size any more.
    disconnect(m_made, nullptr, this, nullptr);
    if (QQuickItem *shown = madeItem())
        shown->setVisible(false);
    // Later, because its own handler may be what has ended it.
    std::exchange(m_made, nullptr)->deleteLater();
}

void Lazy::make()
{
    // A handler of the new object may change our properties before it is complete.
    QQmlComponent *component = m_component;
    // Creation in two steps lets the parent and the size be set before the object's bindings and
    // completion handlers run.
    m_made = component->beginCreate(component->creationContext());
    if (!m_made) {
        qmlWarning(this, component->errors());
        return;
    }
    m_made->setParent(this);
    m_made->setProperty("parent", QVariant::fromValue<QQuickItem *>(this));
    if (QQuickItem *shown = madeItem()) {
        giveSize();
        for (const auto changed : {&QQuickItem::implicitWidthChanged, &QQuickItem::implicitHeightChanged,
                 &QQuickItem::widthChanged, &QQuickItem::heightChanged})
            connect(shown, changed, this, &Lazy::takeImplicitSize);
    }
    component->completeCreate();
    if (component->isError())
        qmlWarning(this, component->errors());
    // Once more, because completing the object may have given it another size.
    giveSize();
}

void Lazy::giveSize()
{
    QQuickItem *shown = madeItem();
    if (shown && widthValid())
        shown->setWidth(width());
    if (shown && heightValid())
        shown->setHeight(height());
}

void Lazy::takeImplicitSize()
{
    const QQuickItem *shown = madeItem();
    if (!shown)
        return setImplicitSize(0, 0);
    // A width that we gave must not come back as a wish. At a width of 300, an item that wants 120
    // is 300 wide, but 120 is reported.
    setImplicitSize(widthValid() ? shown->implicitWidth() : shown->width(),
        heightValid() ? shown->implicitHeight() : shown->height());
}
