#pragma once

#include "base/Scope.h"
#include "engine/sponsor/SponsorPage.h"
#include "platform/WebPage.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

class SponsorState;
struct Services;

/// A place for a sponsor's page, and the page's only way out: it asks the site through us, and never sees the token.
///
/// The page belongs to the slot and not to a view, so it runs once however often it is scrolled into sight.
class SponsorSlot : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// A WebPage. Null while the slot is closed.
    Q_PROPERTY(QObject *page READ page NOTIFY pageChanged)
    /// As the page says. 0 until it has something to show.
    Q_PROPERTY(double height READ height NOTIFY heightChanged)

public:
    enum class Form { reply, workingBanner };

    SponsorSlot(const Services &services, SponsorState &state, Form form);

    void open(const QUuid &session, const SponsorSummary &summary, const QString &token);
    /// Ends the page with its process and its requests. Nothing more is heard of it.
    void close();

    WebPage *page() const { return m_page; }
    double height() const { return m_height; }

    /// How often a page is asked for a sign of life, and how long that may take.
    std::chrono::milliseconds patience = std::chrono::seconds(30);

signals:
    void pageChanged();
    void heightChanged();
    void statusReported(const QString &status);
    /// At most once for a page.
    void deliveryReported(const SlotDelivery &delivery);

private:
    bool allows(const WebNavigation &navigation);
    void hearMessage(const WebMessage &message);
    void noteReport(const QJsonValue &report);
    Task<> askSite(WebMessage message);
    Task<> closeWhenSilent();

    const Services &m_services;
    SponsorState &m_state;
    const Form m_form;
    QString m_token;
    WebPage *m_page = nullptr;
    bool m_awaitsOwnText = false;
    bool m_recorded = false;
    Q_OBJECT_BINDABLE_PROPERTY(SponsorSlot, double, m_height, &SponsorSlot::heightChanged)
    Scope m_work;
};
