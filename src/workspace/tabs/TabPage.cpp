#include "workspace/tabs/TabPage.h"

#include "engine/tabs/WebAddress.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

static QStringList titlesOf(const QList<WebHistoryItem> &items)
{
    QStringList titles;
    for (const WebHistoryItem &item : items)
        titles.append(item.title.isEmpty() ? item.url.toString(QUrl::FullyEncoded) : item.title);
    return titles;
}

TabPage::TabPage(Core &core, const QString &site)
    : m_window(core.window)
    , m_site(site.isEmpty() ? nullptr : std::make_unique<TabSite>(site))
    , m_web(core.services.web, std::bind_front(m_site ? &TabPage::allowsInSite : &TabPage::allows, this), {},
          {.site = m_site ? &m_site->assets() : nullptr})
{
    // First, so that whoever hears of a new address finds its route.
    if (m_site)
        followSite();
    connect(&m_web, &WebPage::titleChanged, this, &TabPage::titleChanged);
    connect(&m_web, &WebPage::urlChanged, this, &TabPage::addressChanged);
    connect(&m_web, &WebPage::urlChanged, this, &TabPage::addressTextChanged);
    connect(&m_web, &WebPage::loadingChanged, this, &TabPage::loadingChanged);
    connect(&m_web, &WebPage::progressChanged, this, &TabPage::progressChanged);
    connect(&m_web, &WebPage::historyChanged, this, &TabPage::historyChanged);
    connect(&m_web, &WebPage::started, this, [this] { m_failure = QString(); });
    connect(&m_web, &WebPage::committed, this, [this] { m_submittedURL = QUrl(); });
    connect(&m_web, &WebPage::failed, this, &TabPage::noteFailure);
}

QString TabPage::title() const
{
    if (!m_web.title().isEmpty())
        return m_web.title();
    return m_site ? u"Preview"_s : u"New tab"_s;
}

QString TabPage::addressText(bool editing) const
{
    if (hasDraft())
        return *m_addressDraft.value();
    if (!m_submittedURL.value().isEmpty())
        return m_submittedURL.value().toString(QUrl::FullyEncoded);
    if (m_site)
        return m_site->textOfAddress(m_web.url());
    const QString host = m_web.url().host(QUrl::FullyEncoded);
    return editing || host.isEmpty() ? address() : host;
}

void TabPage::editAddress(const QString &text)
{
    if (text != editingText())
        m_addressDraft = text;
}

void TabPage::cancelAddressEdit()
{
    m_addressDraft = std::nullopt;
    if (isLoading())
        return;
    m_submittedURL = QUrl();
    m_failure = QString();
}

void TabPage::submitAddress()
{
    if (m_site)
        submitPath(editingText());
    else
        go(editingText());
}

void TabPage::go(const QString &text)
{
    Q_ASSERT(!m_site);
    const std::optional<QUrl> url = WebAddress::url(text);
    if (!url) {
        m_addressDraft = text;
        m_submittedURL = QUrl();
        m_failure = u"Enter a valid HTTP or HTTPS address."_s;
        return;
    }
    m_failure = QString();
    m_addressDraft = std::nullopt;
    // Before the tab's view is made, which would take a page without an address for a blank one.
    m_submittedURL = *url;
    emit aboutToLoad();
    m_web.load(*url);
}

bool TabPage::canReload() const
{
    return m_site || !m_web.url().isEmpty() || !m_submittedURL.value().isEmpty();
}

void TabPage::reloadPage()
{
    m_failure = QString();
    if (m_site && m_web.url().isEmpty())
        loadSite();
    else if (m_site)
        m_web.reloadPastCache();
    else if (const QUrl submitted = m_submittedURL; !submitted.isEmpty())
        m_web.load(submitted);
    else
        m_web.reload();
}

void TabPage::stop()
{
    if (!std::exchange(m_dueAddress, {}).isEmpty())
        emit loadingChanged();
    m_web.stop();
    m_submittedURL = QUrl();
}

QStringList TabPage::backTitles() const
{
    return titlesOf(m_web.backItems());
}

QStringList TabPage::forwardTitles() const
{
    return titlesOf(m_web.forwardItems());
}

void TabPage::zoomBy(int steps)
{
    // Counted in whole tenths, so that going in and out again comes back to exactly 1.
    m_web.setZoom(std::clamp(qRound(m_web.zoom() * 10) + steps, 5, 30) / 10.0);
}

bool TabPage::allows(const WebNavigation &navigation)
{
    switch (navigation.target) {
    case WebNavigation::Target::mainFrame:
        return navigation.url.scheme() == u"http" || navigation.url.scheme() == u"https";
    case WebNavigation::Target::innerFrame:
        return true;
    case WebNavigation::Target::newTab:
        if (navigation.link != WebNavigation::Link::none)
            openLinkedTab(navigation.url);
        break;
    }
    return false;
}

void TabPage::openLinkedTab(const QUrl &link)
{
    if (const std::optional<QUrl> url = WebAddress::ofLink(link))
        emit popup(*url);
}

void TabPage::noteFailure(const QUrl &missed, const QString &sentence)
{
    // So the address field goes on showing what has failed, and Retry loads that.
    if (const std::optional<QUrl> url = WebAddress::ofLink(missed))
        m_submittedURL = *url;
    m_failure = sentence;
}
