#include "ui/controls/tellRolesOfButtons.h"

#include <QAccessible>
#include <QPointer>
#include <QScopedValueRollback>

namespace {
/// Stands in front of Qt's own interface, whose class is private. Qt deletes both with the button.
class AccessibleButton : public QAccessibleInterface
{
public:
    explicit AccessibleButton(QAccessibleInterface &plain) : m_plain(plain), m_button(plain.object()) {}

    QAccessible::Role role() const override
    {
        const auto own = QAccessible::Role(object()->property("ownRole").toInt());
        return own == QAccessible::NoRole ? m_plain.role() : own;
    }
    QAccessible::State state() const override
    {
        QAccessible::State state = m_plain.state();
        state.disabled = !object()->property("enabled").toBool();
        // Qt overwrites Accessible.checked, which is what a screen reader says of these.
        if (role() == QAccessible::MenuItem || role() == QAccessible::RadioButton)
            state.checkable = state.checked = state.selected;
        return state;
    }

    bool isValid() const override { return m_plain.isValid(); }
    QObject *object() const override { return m_button; }
    QWindow *window() const override { return m_plain.window(); }
    QRect rect() const override { return m_plain.rect(); }
    QString text(QAccessible::Text kind) const override { return m_plain.text(kind); }
    void setText(QAccessible::Text kind, const QString &text) override { m_plain.setText(kind, text); }
    void *interface_cast(QAccessible::InterfaceType type) override { return m_plain.interface_cast(type); }

    QAccessibleInterface *parent() const override { return m_plain.parent(); }
    int childCount() const override { return m_plain.childCount(); }
    QAccessibleInterface *child(int index) const override { return m_plain.child(index); }
    QAccessibleInterface *childAt(int x, int y) const override { return m_plain.childAt(x, y); }
    int indexOfChild(const QAccessibleInterface *child) const override { return m_plain.indexOfChild(child); }

private:
    QAccessibleInterface &m_plain;
    /// At the program's end Qt deletes what is left in any order, and asks each interface for its object first.
    QPointer<QObject> m_button;
};
}

static QAccessibleInterface *accessibleButtonOf(const QString &, QObject *object)
{
    static bool asksQt = false;
    if (asksQt || !object->property("ownRole").isValid())
        return nullptr;
    const QScopedValueRollback asking(asksQt, true);
    QAccessibleInterface *plain = QAccessible::queryAccessibleInterface(object);
    return plain ? new AccessibleButton(*plain) : nullptr;
}

void tellRolesOfButtons()
{
    QAccessible::installFactory(accessibleButtonOf);
}
