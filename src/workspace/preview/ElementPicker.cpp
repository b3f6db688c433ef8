#include "workspace/preview/ElementPicker.h"

#include "engine/site/Site.h"
#include "platform/Paths.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

using namespace Qt::StringLiterals;

ElementPicker::ElementPicker(Core &core, RightPane &pane) : m_core(core), m_pane(pane), m_work(core.window)
{
    connect(&pane, &RightPane::tabChanged, this, &ElementPicker::cancel);
    connect(&pane, &RightPane::shownChanged, this, &ElementPicker::cancel);
    connect(&pane, &RightPane::rootChanged, this, &ElementPicker::cancel);
    connect(&core.library, &LibraryState::changed, this, [this] {
        if (m_core.project.context() != m_context)
            cancel();
    });
}

void ElementPicker::toggle()
{
    if (isPicking())
        return cancel();
    TabPage *page = m_pane.shows(m_pane.tab()) ? m_pane.tab()->page() : nullptr;
    if (!page || !page->site() || !m_core.project.hasFolder())
        return;
    m_page = page;
    m_context = m_core.project.context();
    connect(page->web(), &WebPage::started, this, &ElementPicker::cancel);
    connect(page->web(), &WebPage::urlChanged, this, &ElementPicker::cancel);
    emit isPickingChanged();
}

void ElementPicker::cancel()
{
    if (!isPicking())
        return;
    m_page->web()->disconnect(this);
    m_page = nullptr;
    m_query = Query::none;
    leave();
    emit isPickingChanged();
}

void ElementPicker::hover(QPointF point)
{
    if (!isPicking())
        return;
    m_pending = point;
    if (m_query == Query::none)
        m_work.start(followPointer());
}

void ElementPicker::leave()
{
    if (m_query == Query::click)
        return;
    m_work.stop();
    m_query = Query::none;
    m_pending.reset();
    setTarget({});
}

void ElementPicker::pick(QPointF point)
{
    if (!isPicking() || m_query == Query::click)
        return;
    m_work.stop();
    m_work.start(attachElement(point));
}

Task<> ElementPicker::followPointer()
{
    m_query = Query::hover;
    while (m_pending) {
        const QPointF point = *std::exchange(m_pending, std::nullopt);
        const std::optional<PickedElement> element = co_await elementAt(point);
        if (!showsProjectFile())
            co_return cancel();
        setTarget(element.value_or(PickedElement()));
    }
    m_query = Query::none;
}

Task<> ElementPicker::attachElement(QPointF point)
{
    m_query = Query::click;
    const std::optional<PickedElement> element = co_await elementAt(point);
    if (!showsProjectFile())
        co_return cancel();
    const QString pagePath = Paths::relative(m_page->site()->pageFile(), m_core.project.path());
    cancel();
    if (element && !element->selector.isEmpty())
        m_core.composer.attach(element->attachment(pagePath));
    else
        m_core.window.setError(u"Couldn’t identify this element. Select a surrounding section instead."_s);
}

Task<std::optional<PickedElement>> ElementPicker::elementAt(QPointF point)
{
    const QJsonObject arguments{{u"x"_s, point.x()}, {u"y"_s, point.y()}, {u"click"_s, m_query == Query::click}};
    try {
        const QJsonValue answer = co_await m_page->web()->evaluate(PickedElement::script(), arguments);
        co_return PickedElement::from(answer);
    } catch (const Problem &) {
        co_return std::nullopt;
    }
}

bool ElementPicker::showsProjectFile() const
{
    return !m_page->isLoading() && Site::valid(m_page->site()->pageFile(), m_core.project.path());
}

void ElementPicker::setTarget(const PickedElement &element)
{
    m_target = element;
    emit targetChanged();
}
