#pragma once

#include "platform/WebPage.h"
#include "workspace/tabs/TabSite.h"

#include <QProperty>
#include <qqmlintegration.h>

class WindowState;
struct Core;

/// The web page of a tab: its address as it is typed, loaded and shown, and where the page may go.
///
/// With a site it is a preview, which shows the files of that site and nothing else.
class TabPage : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// For a PageHost.
    Q_PROPERTY(QObject *web READ web CONSTANT)
    Q_PROPERTY(TabSite *site READ site CONSTANT)
    Q_PROPERTY(QString title READ title NOTIFY titleChanged)
    Q_PROPERTY(QString address READ address NOTIFY addressChanged)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY loadingChanged)
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
    Q_PROPERTY(QString failure READ failure NOTIFY failureChanged)
    Q_PROPERTY(Remedy remedy READ remedy NOTIFY failureChanged)
    Q_PROPERTY(QStringList backTitles READ backTitles NOTIFY historyChanged)
    Q_PROPERTY(QStringList forwardTitles READ forwardTitles NOTIFY historyChanged)
    Q_PROPERTY(QString restingText READ restingText NOTIFY addressTextChanged)
    Q_PROPERTY(QString editingText READ editingText NOTIFY addressTextChanged)
    Q_PROPERTY(bool hasDraft READ hasDraft NOTIFY addressTextChanged)
    Q_PROPERTY(bool canReload READ canReload NOTIFY addressTextChanged)

public:
    /// What may help after a failure.
    enum class Remedy { none, retry, otherBrowser };
    Q_ENUM(Remedy)

    TabPage(Core &core, const QString &site);

    WebPage *web() { return &m_web; }
    const WebPage *web() const { return &m_web; }
    /// Null unless it is a preview.
    TabSite *site() const { return m_site.get(); }

    QString title() const;
    /// Of the document that is shown. Empty before the first.
    QString address() const { return m_web.url().toString(QUrl::FullyEncoded); }
    bool isLoading() const { return m_web.isLoading() || !m_dueAddress.isEmpty(); }
    /// From 0 to 1.
    double progress() const { return m_web.progress(); }
    /// Why the last address was refused or not loaded. Empty when nothing has failed.
    QString failure() const { return m_failure; }
    Remedy remedy() const { return m_remedy; }
    /// What has failed, else what another browser could show. Empty when it is no web address.
    Q_INVOKABLE QUrl missedAddress() const { return m_missed; }
    /// It has no address, and none was typed or submitted.
    bool isBlank() const { return !hasDraft() && !canReload(); }
    /// Its last load has failed, or none has arrived and none is running.
    bool hasNothingToShow() const { return !failure().isEmpty() || (m_web.url().isEmpty() && !isLoading()); }

    /// What the address field shows.
    QString addressText(bool editing) const;
    QString restingText() const { return addressText(false); }
    QString editingText() const { return addressText(true); }
    bool hasDraft() const { return m_addressDraft.value().has_value(); }
    Q_INVOKABLE void editAddress(const QString &text);
    /// Drops the draft, and unless a load is running also the submitted address and the failure.
    Q_INVOKABLE void cancelAddressEdit();
    /// Goes where the address field says.
    Q_INVOKABLE void submitAddress();
    /// Loads what a person or the agent gives as an address, or keeps it as the draft and fails.
    void go(const QString &text);

    /// Shows a page of the site by its path, or the entry when the site has no such page.
    Q_INVOKABLE void loadSite(const QString &page = {});
    /// While the program starts this waits, because the first page takes the time of several frames.
    void loadInSite(const QUrl &address);
    /// Opens the link about which the user was asked.
    Q_INVOKABLE void followExternalLink();

    /// There is a page, or an address that has not arrived.
    bool canReload() const;
    Q_INVOKABLE void reloadPage();
    /// Loads what has failed. It may be another address than the one shown.
    Q_INVOKABLE void retry();
    Q_INVOKABLE void stop();

    bool canGoBack() const { return !m_web.backItems().isEmpty(); }
    bool canGoForward() const { return !m_web.forwardItems().isEmpty(); }
    /// The nearest first. A page without a title has its address.
    QStringList backTitles() const;
    QStringList forwardTitles() const;
    Q_INVOKABLE void travel(bool back, int steps = 1) { m_web.travel(back ? -steps : steps); }

    /// By a tenth for each step, between a half and three times.
    Q_INVOKABLE void zoomBy(int steps);
    Q_INVOKABLE void resetZoom() { m_web.setZoom(1); }

signals:
    void titleChanged();
    void addressChanged();
    void loadingChanged();
    void progressChanged();
    void failureChanged();
    void historyChanged();
    void addressTextChanged();
    /// go() has accepted an address.
    void aboutToLoad();
    /// An address is to open in another tab.
    void popup(const QUrl &url);
    /// A link of a preview leads out of the project, and was not followed.
    void externalLinkPressed(const QUrl &url);
    /// A file of the site has finished loading.
    void pageReady();

private:
    bool allows(const WebNavigation &navigation);
    bool allowsHere(const WebNavigation &navigation);
    bool allowsInSite(const WebNavigation &navigation);
    void followSite();
    void submitPath(const QString &text);
    void loadDueAddress();
    void openLinkedTab(const QUrl &link);
    void load(const QUrl &url);
    void noteFailure(const QUrl &missed, const QString &sentence);
    void noteNothing(const QUrl &url);
    void noteDownload(const QUrl &url);
    void fail(const QString &sentence, Remedy remedy = Remedy::retry, const QUrl &missed = {});

    WindowState &m_window;
    /// What is typed into the address field and not yet accepted.
    Q_OBJECT_BINDABLE_PROPERTY(TabPage, std::optional<QString>, m_addressDraft, &TabPage::addressTextChanged)
    /// An address to which the user wants to go, on its way or failed. Empty once a document has arrived.
    Q_OBJECT_BINDABLE_PROPERTY(TabPage, QUrl, m_submittedURL, &TabPage::addressTextChanged)
    Q_OBJECT_BINDABLE_PROPERTY(TabPage, QString, m_failure, &TabPage::failureChanged)
    Remedy m_remedy = Remedy::none;
    QUrl m_missed;
    /// The user asked for the last load, by an address or a link. Else it was the page's own wish.
    bool m_isWanted = false;
    /// Of the site, and about to be loaded.
    QUrl m_dueAddress;
    /// Serves the page, and so outlives it.
    const std::unique_ptr<TabSite> m_site;
    WebPage m_web;
};
