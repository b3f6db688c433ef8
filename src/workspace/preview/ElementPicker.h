#pragma once

#include "base/Scope.h"
#include "engine/preview/PickedElement.h"
#include "workspace/core/DraftID.h"

#include <QObject>
#include <QPointer>
#include <qqmlintegration.h>

class RightPane;
class TabPage;
struct Core;

/// Lets the user point at an element of the preview on the screen, and attaches it to the message.
///
/// Picking ends with the first click, and whenever the page, the tab or the chat changes. Points and rectangles are in
/// fractions of the page's width and height.
class ElementPicker : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool isPicking READ isPicking NOTIFY isPickingChanged)
    Q_PROPERTY(QVariant targetRect READ targetRect NOTIFY targetChanged)
    Q_PROPERTY(QString targetTag READ targetTag NOTIFY targetChanged)

public:
    ElementPicker(Core &core, RightPane &pane);

    bool isPicking() const { return m_page; }
    /// Of the element under the pointer. The tag is empty when there is none.
    QRectF targetRect() const { return m_target.rect; }
    QString targetTag() const { return m_target.tag; }

    Q_INVOKABLE void toggle();
    Q_INVOKABLE void cancel();

    Q_INVOKABLE void hover(QPointF point);
    /// The pointer has left, or the page scrolls under it.
    Q_INVOKABLE void leave();
    Q_INVOKABLE void pick(QPointF point);

signals:
    void isPickingChanged();
    void targetChanged();

private:
    enum class Query { none, hover, click };

    Task<> followPointer();
    Task<> attachElement(QPointF point);
    Task<std::optional<PickedElement>> elementAt(QPointF point);
    bool showsProjectFile() const;
    void setTarget(const PickedElement &element);

    Core &m_core;
    RightPane &m_pane;
    /// Null unless it is picking.
    QPointer<TabPage> m_page;
    DraftID m_context;
    /// What the page is being asked for: one thing at a time.
    Query m_query = Query::none;
    /// Where the pointer has moved meanwhile.
    std::optional<QPointF> m_pending;
    PickedElement m_target;
    Scope m_work;
};
