#include "ui/shell/CoverableContent.h"

#include <QAccessibleObject>
#include <QQuickWindow>

namespace {
class AccessibleContent : public QAccessibleObject
{
public:
    using QAccessibleObject::QAccessibleObject;

    QAccessible::Role role() const override { return QAccessible::Pane; }
    QAccessible::State state() const override { return {}; }
    QString text(QAccessible::Text) const override { return {}; }
    QWindow *window() const override { return content().window(); }
    QRect rect() const override { return window() ? window()->geometry() : QRect(); }

    QAccessibleInterface *parent() const override { return QAccessible::queryAccessibleInterface(window()); }
    int childCount() const override { return int(content().uncoveredChildren().size()); }
    QAccessibleInterface *child(int index) const override
    {
        return QAccessible::queryAccessibleInterface(content().uncoveredChildren().value(index));
    }
    int indexOfChild(const QAccessibleInterface *child) const override
    {
        return int(content().uncoveredChildren().indexOf(child->object()));
    }

private:
    const CoverableContent &content() const { return *static_cast<CoverableContent *>(object()); }
};
}

static QAccessibleInterface *accessibleContentOf(const QString &, QObject *object)
{
    return qobject_cast<CoverableContent *>(object) ? new AccessibleContent(object) : nullptr;
}

CoverableContent::CoverableContent()
{
    QAccessible::installFactory(accessibleContentOf);
}
