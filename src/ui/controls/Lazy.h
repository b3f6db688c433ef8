#pragma once

#include <QPointer>
#include <QQmlComponent>
#include <qqmlintegration.h>
#include <QQuickItem>

/// Makes an item or a popup only while it is `active`, like a Loader, which in Qt 6.4 refuses every component of a file
/// with `pragma ComponentBehavior: Bound`.
///
/// It wants the implicit size of its item, and gives the item a width or a height that it has been given itself.
class Lazy : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool active READ isActive WRITE setActive NOTIFY activeChanged)
    Q_PROPERTY(
        QQmlComponent *sourceComponent READ sourceComponent WRITE setSourceComponent NOTIFY sourceComponentChanged)
    /// Null while nothing is made.
    Q_PROPERTY(QObject *item READ item NOTIFY itemChanged)

public:
    bool isActive() const { return m_active; }
    void setActive(bool isActive);

    QQmlComponent *sourceComponent() const { return m_component; }
    void setSourceComponent(QQmlComponent *component);

    QObject *item() const { return m_made; }

signals:
    void activeChanged();
    void sourceComponentChanged();
    void itemChanged();
    void loaded();

private:
    void componentComplete() override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void remake();
    void discard();
    void make();
    void giveSize();
    void takeImplicitSize();
    QQuickItem *madeItem() const { return qobject_cast<QQuickItem *>(m_made); }

    bool m_active = true;
    QPointer<QQmlComponent> m_component;
    QPointer<QObject> m_made;
};
