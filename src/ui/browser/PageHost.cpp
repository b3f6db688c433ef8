#include "ui/browser/PageHost.h"

#include <QCursor>

static_assert(int(PageHost::Edit::selectAll) == int(WebEdit::selectAll));

void PageHost::setPage(QObject *page)
{
    if (page == m_page)
        return;
    if (QQuickItem *former = view())
        former->setParentItem(nullptr);
    if (m_page)
        m_page->disconnect(this);
    m_page = qobject_cast<WebPage *>(page);
    if (m_page) {
        connect(m_page, &WebPage::itemChanged, this, &PageHost::host);
        connect(m_page, &WebPage::toolTipRequested, this, [this](const QString &text) { m_toolTip = text; });
        connect(m_page, &WebPage::menuRequested, this, [this](QPoint position, const QList<WebEdit> &possible) {
            m_possibleEdits = possible;
            emit menuRequested(position);
        });
    }
    host();
    emit pageChanged();
}

QPointF PageHost::pointerInScene() const
{
    return mapToScene(mapFromGlobal(QCursor::pos()));
}

void PageHost::focusPage()
{
    (view() ? view() : this)->forceActiveFocus();
}

void PageHost::edit(Edit edit)
{
    if (m_page)
        m_page->edit(WebEdit(edit));
}

// The page gets only the size that is drawn. For each on the way there it would be laid out, and may lose its scroll
// position.
void PageHost::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    polish();
}

void PageHost::updatePolish()
{
    if (view() && !size().isEmpty())
        view()->setSize(size());
}

void PageHost::host()
{
    QQuickItem *item = m_page ? m_page->item() : nullptr;
    if (!item)
        return;
    item->setZ(-1);
    item->setParentItem(this);
    // Within this scope: the page gets the keyboard only when its host does.
    item->setFocus(true);
    if (isComponentComplete())
        updatePolish();
}

// Null also when another host has taken it.
QQuickItem *PageHost::view() const
{
    QQuickItem *item = m_page ? m_page->item() : nullptr;
    return item && item->parentItem() == this ? item : nullptr;
}
