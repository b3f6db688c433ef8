#pragma once

#include <QPointer>
#include <qqmlintegration.h>
#include <QQuickItem>

/// Hands to a `field` what is typed or pasted while something else in its `area` has the focus, such as a text that the
/// user has just selected.
class StrayTyping : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQuickItem *area READ area WRITE setArea NOTIFY areaChanged)
    Q_PROPERTY(QQuickItem *field MEMBER m_field NOTIFY fieldChanged)

public:
    QQuickItem *area() const { return m_area; }
    void setArea(QQuickItem *area);

signals:
    void areaChanged();
    void fieldChanged();

private:
    bool eventFilter(QObject *watched, QEvent *event) override;

    QPointer<QQuickItem> m_area;
    QPointer<QQuickItem> m_field;
};
