#pragma once

#include "platform/WebPage.h"

#include <QPointer>
#include <QProperty>
#include <qqmlintegration.h>
#include <QQuickItem>

/// Shows the view of a WebPage. The view stays the page's own, so nothing of it is lost when the host goes.
class PageHost : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    /// A WebPage, which is no type of QML.
    Q_PROPERTY(QObject *page READ page WRITE setPage NOTIFY pageChanged REQUIRED)
    /// Of the element under the pointer.
    Q_PROPERTY(QString toolTip READ toolTip NOTIFY toolTipChanged)

public:
    PageHost() { setFlag(ItemIsFocusScope); }

    enum class Edit { cut, copy, paste, selectAll };
    Q_ENUM(Edit)

    QObject *page() const { return m_page; }
    void setPage(QObject *page);
    QString toolTip() const { return m_toolTip; }
    Q_INVOKABLE QPointF pointerInScene() const;

    /// Gives the keyboard to the page, or while it has no view to the host.
    Q_INVOKABLE void focusPage();
    /// Where the menu was last asked for.
    Q_INVOKABLE bool canEdit(PageHost::Edit edit) const { return m_possibleEdits.contains(WebEdit(edit)); }
    Q_INVOKABLE void edit(PageHost::Edit edit);

signals:
    void pageChanged();
    void toolTipChanged();
    void menuRequested(QPoint position);

private:
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void updatePolish() override;
    void host();
    QQuickItem *view() const;

    QPointer<WebPage> m_page;
    Q_OBJECT_BINDABLE_PROPERTY(PageHost, QString, m_toolTip, &PageHost::toolTipChanged)
    QList<WebEdit> m_possibleEdits;
};
