#include "workspace/tabs/TabPage.h"

#include "engine/tabs/WebAddress.h"
#include "workspace/core/WindowState.h"

using namespace Qt::StringLiterals;

void TabPage::followSite()
{
    connect(&m_web, &WebPage::urlChanged, this, [this] { m_site->noteAddress(m_web.url()); });
    connect(&m_web, &WebPage::started, site(), &TabSite::dismissIssue);
    connect(&m_web, &WebPage::scriptFailed, site(), &TabSite::noteScriptError);
    connect(&m_web, &WebPage::finished, this, [this] {
        m_site->noteFinishedLoad();
        if (m_site->previewRoute())
            emit pageReady();
    });
    connect(&m_window, &WindowState::startingChanged, this, &TabPage::loadDueAddress);
}

void TabPage::loadSite(const QString &page)
{
    m_addressDraft = std::nullopt;
    loadInSite(m_site->addressOfPage(page));
}

void TabPage::loadInSite(const QUrl &address)
{
    m_dueAddress = address;
    loadDueAddress();
}

void TabPage::loadDueAddress()
{
    if (!m_dueAddress.isEmpty() && !m_window.isStarting())
        m_web.load(std::exchange(m_dueAddress, {}));
    emit loadingChanged();
}

void TabPage::followExternalLink()
{
    // Before the new tab takes the view away, and the alert with it.
    const QUrl link = m_site->externalLink();
    m_site->dismissExternalLink();
    if (!link.isEmpty())
        emit popup(link);
}

void TabPage::submitPath(const QString &text)
{
    const QString trimmed = text.trimmed();
    if (const std::optional<QUrl> outside = trimmed.contains(u"://") ? WebAddress::url(trimmed) : std::nullopt) {
        cancelAddressEdit();
        emit popup(*outside);
    } else if (const QUrl address = m_site->servedAddressOfText(trimmed); !address.isEmpty()) {
        m_addressDraft = std::nullopt;
        m_failure = QString();
        loadInSite(address);
    } else {
        m_addressDraft = text;
        fail(u"Enter a path in this preview or a full HTTP or HTTPS URL."_s);
    }
}

bool TabPage::allowsInSite(const WebNavigation &navigation)
{
    using enum WebNavigation::Target;
    if (!SiteFolder::isPreviewAddress(navigation.url)) {
        if (navigation.link == WebNavigation::Link::inMainFrame && navigation.target != innerFrame)
            emit externalLinkPressed(navigation.url);
        return false;
    }

    const QUrl served = m_site->servedAddress(navigation.url);
    const bool isLink = navigation.link != WebNavigation::Link::none;
    if (isLink && navigation.target != innerFrame && served.isEmpty()) {
        fail(u"This link doesn’t point to an available preview file."_s, Remedy::none);
        return false;
    }
    if (navigation.target == newTab) {
        if (isLink)
            emit popup(served);
        return false;
    }
    // Without its slash, a folder's page would look for its files one folder too high.
    if (navigation.target == mainFrame && !served.isEmpty() && served != navigation.url) {
        m_dueAddress = served;
        // The engine starts no load while it waits for this answer.
        QMetaObject::invokeMethod(this, &TabPage::loadDueAddress, Qt::QueuedConnection);
        return false;
    }
    return true;
}
