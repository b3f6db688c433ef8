#pragma once

#include <qqmlintegration.h>
#include <QQuickItem>

/// Hides its children from assistive technology while they are `covered`, and still draws them. `Accessible.ignored`
/// would hide one item, and offer its children in its place.
///
/// It needs an `Accessible.role`, and so does each child.
class CoverableContent : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool covered MEMBER m_isCovered NOTIFY coveredChanged)

public:
    CoverableContent();

    QList<QQuickItem *> uncoveredChildren() const { return m_isCovered ? QList<QQuickItem *>() : childItems(); }

signals:
    void coveredChanged();

private:
    bool m_isCovered = false;
};
