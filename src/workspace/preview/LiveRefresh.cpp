#include "workspace/preview/LiveRefresh.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "engine/site/Site.h"

#include <QJsonArray>
#include <QUuid>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr auto pollInterval = 700ms;
/// Lets an editor finish writing.
static constexpr auto settleTime = 180ms;

// Gives true when the page is up to date. An old sheet stays until its successor has loaded, so nothing flickers.
static const QString styleScript = uR"(
if (styles.length) {
  const [before, after] = styles.map((text) => text.replace(/\r\n?/g, '\n'));
  const blocks = document.querySelectorAll('style');
  // It is `after` already when the page left the screen before the last answer.
  if (blocks.length !== 1 || ![before, after].includes(blocks[0].textContent)) return false;
  blocks[0].textContent = after;
}

const pathOf = (link) => decodeURIComponent(new URL(link.href).pathname);
const links = [...document.querySelectorAll('link[rel~=stylesheet][href]')].filter(
  (link) => link.href.startsWith('morviksite://preview/') && paths.includes(pathOf(link)));
if (links.some((link) => link.disabled || link.hasAttribute('integrity'))) return false;
if (new Set(links.map(pathOf)).size < paths.length) return false;

const swap = (link) => new Promise((done) => {
  const address = new URL(link.href), successor = link.cloneNode();
  const timer = setTimeout(() => finish(false), 3000);
  const finish = (hasLoaded) => {
    clearTimeout(timer);
    successor.onload = successor.onerror = null;
    (hasLoaded ? link : successor).remove();
    done(hasLoaded);
  };
  successor.onload = () => finish(true);
  successor.onerror = () => finish(false);
  address.searchParams.set('__morvik_refresh', revision);
  successor.href = address.href;
  link.after(successor);
});
return (await Promise.all(links.map(swap))).every(Boolean);)"_s;

// A page whose file has gone stays as it is.
static SiteRefresh refreshOf(const QString &pageFile, const SiteFolder &folder, const ServedFiles &served)
{
    return Site::valid(pageFile, folder.root()) ? SiteRefresh::decide(folder, served) : SiteRefresh();
}

void LiveRefresh::setPage(TabPage *page)
{
    if (page == m_page)
        return;
    m_work.stop();
    if (m_page)
        m_page->disconnect(this);
    m_page = page;
    if (page && page->site()) {
        connect(page, &QObject::destroyed, this, [this] { m_work.stop(); });
        m_work.start(followEdits());
    }
    emit pageChanged();
}

Task<> LiveRefresh::followEdits()
{
    for (;;) {
        co_await catchUp();
        co_await delay(pollInterval);
    }
}

// Whenever the page has moved on meanwhile, the pass is dropped. The next one finds the edit again.
Task<> LiveRefresh::catchUp()
{
    SiteAssets &assets = m_page->site()->assets();
    const QString pageFile = m_page->site()->pageFile();
    ServedFiles served = assets.served();
    if (m_page->isLoading() || !m_page->failure().isEmpty() || served.loaded.isEmpty())
        co_return;
    const SiteRefresh refresh = co_await inBackground(&refreshOf, pageFile, assets.folder(), served);
    if (!assets.served().hasSameFilesAs(served))
        co_return;
    assets.acknowledgeUnchanged(refresh.unchanged);
    if (!refresh.changesPage())
        co_return;

    served = assets.served();
    co_await delay(settleTime);
    if (!stillShows(pageFile) || !assets.served().hasSameFilesAs(served))
        co_return;
    bool isUpToDate = false;
    if (!refresh.reload)
        isUpToDate = co_await refreshStyles(refresh);
    if (!stillShows(pageFile))
        co_return;
    if (!isUpToDate)
        m_page->reloadPage();
    else if (refresh.inlineEdit && assets.served().document == served.document)
        assets.acknowledgeInline(*refresh.inlineEdit);
}

Task<bool> LiveRefresh::refreshStyles(SiteRefresh refresh)
{
    const std::optional<InlineEdit> &edit = refresh.inlineEdit;
    const QJsonObject arguments{{u"paths"_s, QJsonArray::fromStringList(refresh.styles)},
        {u"revision"_s, QUuid::createUuid().toString(QUuid::WithoutBraces)},
        {u"styles"_s, edit ? QJsonArray{edit->before, edit->after} : QJsonArray()}};
    try {
        const QJsonValue answer = co_await m_page->web()->evaluate(styleScript, arguments);
        co_return answer.toBool();
    } catch (const Problem &) {
        co_return false;
    }
}

bool LiveRefresh::stillShows(const QString &pageFile) const
{
    return !m_page->isLoading() && m_page->site()->pageFile() == pageFile;
}
