#include "workspace/tabs/Launcher.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "engine/files/ProjectFileSearch.h"
#include "engine/tabs/WebAddress.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QStringList matchesIn(const QString &root, const QString &query)
{
    return ProjectFileSearch(root).matches(query);
}

void Launcher::setTab(WebTab *tab)
{
    if (m_tab)
        m_tab->disconnect(this);
    m_tab = tab;
    if (tab) {
        connect(tab, &WebTab::searchChanged, this, &Launcher::startOver);
        connect(tab, &WebTab::paneChanged, this, [this] {
            m_pendingReturn = false;
            selectForwardFile();
            search();
        });
    }
    startOver();
}

void Launcher::setRoot(const QString &root)
{
    if (std::exchange(m_root, root) != root)
        startOver();
}

QString Launcher::query() const
{
    return m_tab ? m_tab->search().trimmed() : QString();
}

QString Launcher::address() const
{
    const std::optional<QUrl> url = WebAddress::url(query());
    if (!url)
        return {};
    const QString host = url->host();
    const bool isMeant = query().contains(u"://") || host.contains(u'.') || host == u"localhost" || host == u"::1";
    return isMeant ? url->toString(QUrl::FullyEncoded) : QString();
}

bool Launcher::findsNothing() const
{
    return !query().isEmpty() && !isSearching() && matches().isEmpty() && address().isEmpty();
}

QString Launcher::labelOf(const QString &match) const
{
    return TabPane{TabPane::document, match}.projectLabel(m_root);
}

void Launcher::moveSelection(int steps)
{
    m_selection = std::clamp(selection() + steps, 0, std::max(int(matches().size()) - 1, 0));
}

void Launcher::submit()
{
    if (!isShown())
        return;
    m_pendingReturn = isSearching();
    if (m_pendingReturn)
        return;
    if (selection() < matches().size())
        m_tab->visit(TabPane::document, matches()[selection()]);
    else
        openAddress();
}

void Launcher::openAddress()
{
    if (const QString typed = address(); !typed.isEmpty())
        m_tab->page()->go(typed);
}

bool Launcher::wantsFiles() const
{
    return !m_root.isEmpty() && !query().isEmpty() && !query().contains(u"://");
}

void Launcher::startOver()
{
    m_matches = QStringList();
    m_selection = 0;
    m_resolvedQuery.clear();
    m_pendingReturn = false;
    search();
    emit resultChanged();
}

void Launcher::search()
{
    m_work.stop();
    if (isShown() && wantsFiles())
        m_work.start(find(query()));
}

Task<> Launcher::find(QString query)
{
    co_await delay(110ms);
    const QStringList found = co_await inBackground(&matchesIn, m_root, query);
    m_resolvedQuery = query;
    if (found != matches()) {
        m_matches = found;
        moveSelection(0);
        selectForwardFile();
    }
    emit resultChanged();
    if (m_pendingReturn)
        submit();
}

// Back from a file shows which one it was.
void Launcher::selectForwardFile()
{
    const QList<TabPane> &forward = m_tab->history().forwardStack;
    if (const qsizetype index = forward.isEmpty() ? -1 : matches().indexOf(forward.last().path); index >= 0)
        m_selection = int(index);
}
