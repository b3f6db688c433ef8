#include "workspace/browser/PageReading.h"

#include "engine/tabs/WebAddress.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

using namespace Qt::StringLiterals;

// Null when the page has no text to give.
static Task<QJsonValue> textOfPage(WebPage *page)
{
    try {
        co_return co_await page->evaluate(
            u"return (String(window.getSelection()) || document.body.innerText).slice(0,12000)"_s);
    } catch (const Problem &) {
        co_return QJsonValue();
    }
}

PageReading::PageReading(Core &core, RightPane &pane) : m_core(core), m_pane(pane), m_work(core.window) {}

void PageReading::attachText(WebTab *tab)
{
    m_work.start(read(tab));
}

Task<> PageReading::read(QPointer<WebTab> tab)
{
    const DraftID context = m_core.project.context();
    const QString address = tab->page()->address();
    const QJsonValue text = co_await textOfPage(tab->page()->web());
    if (context != m_core.project.context() || !m_pane.shows(tab) || address != tab->page()->address())
        co_return;
    if (!text.isString())
        throw Problem(u"Could not read this page."_s);
    const TabSite *site = tab->page()->site();
    m_core.composer.attach(
        {.name = site ? site->pagePath() : WebAddress::brief(QUrl(address)), .text = text.toString()});
}
