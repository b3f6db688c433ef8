#include "workspace/tabs/TabPage.h"

#include "engine/tabs/WebAddress.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

static QStringList titlesOf(const QList<WebHistoryItem> &items)
{
    QStringList titles;
    for (const WebHistoryItem &item : items)
        titles.append(item.title.isEmpty() ? WebAddress::brief(item.url) : item.title);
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
    connect(&m_web, &WebPage::gaveNothing, this, &TabPage::noteNothing);
    connect(&m_web, &WebPage::refusedDownload, this, &TabPage::noteDownload);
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
        fail(u"Enter a valid HTTP or HTTPS address."_s);
        return;
    }
    m_addressDraft = std::nullopt;
    load(*url);
}

void TabPage::load(const QUrl &url)
{
    m_failure = QString();
    // Before the tab's view is made, which would take a page without an address for a blank one.
    m_submittedURL = url;
    m_isWanted = true;
    emit aboutToLoad();
    m_web.load(url);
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
        load(submitted);
    else
        m_web.reload();
}

void TabPage::retry()
{
    if (const QUrl missed = m_missed; !missed.isEmpty())
        load(missed);
    else
        reloadPage();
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
        return allowsHere(navigation);
    case WebNavigation::Target::innerFrame:
        return true;
    case WebNavigation::Target::newTab:
        if (navigation.link != WebNavigation::Link::none)
            openLinkedTab(navigation.url);
        break;
    }
    return false;
}

bool TabPage::allowsHere(const WebNavigation &navigation)
{
    if (navigation.url.scheme() != u"http" && navigation.url.scheme() != u"https")
        return false;
    if (!navigation.isOfLoad) {
        m_isWanted = navigation.link != WebNavigation::Link::none;
        m_submittedURL = QUrl();
    }
    return true;
}

void TabPage::openLinkedTab(const QUrl &link)
{
    if (const std::optional<QUrl> url = WebAddress::ofLink(link))
        emit popup(*url);
}

void TabPage::noteFailure(const QUrl &missed, const QString &sentence)
{
    const QUrl url = WebAddress::ofLink(missed).value_or(QUrl());
    // The old page stays. If the field showed where that has gone by itself, it could pass for the other site.
    if (m_isWanted && !url.isEmpty())
        m_submittedURL = url;
    fail(sentence, Remedy::retry, url);
}

// A page may go to such an address only to tell its server something.
void TabPage::noteNothing(const QUrl &url)
{
    if (m_isWanted && !m_site)
        fail(u"There is no page at this address."_s, Remedy::otherBrowser, url);
}

void TabPage::noteDownload(const QUrl &url)
{
    // What a script has made can be fetched only on its page.
    const QUrl address = WebAddress::ofLink(url).value_or(m_web.url());
    fail(u"Files can’t be downloaded here."_s, m_site ? Remedy::none : Remedy::otherBrowser, address);
}

void TabPage::fail(const QString &sentence, Remedy remedy, const QUrl &missed)
{
    m_remedy = remedy;
    m_missed = missed;
    m_failure = sentence;
}
