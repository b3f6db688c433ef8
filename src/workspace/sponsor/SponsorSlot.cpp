/*
 * Hosts one sponsor's page at a time and stands between it and everything outside. open() replaces
 * any former page, loads the generated text and starts a watch that closes the slot when the page
 * stops answering. Navigation passes through allows(), and messages through hearMessage(), which
 * either makes a request for the page or turns its report into a signal or a height. close() may
 * be called at any time, also twice.
 */
#include "workspace/sponsor/SponsorSlot.h"

#include "base/Timing.h"
#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "engine/sponsor/replyOrNone.h"
#include "engine/sponsor/safeAddress.h"
#include "workspace/core/Services.h"
#include "workspace/sponsor/SponsorState.h"

using namespace Qt::StringLiterals;

SponsorSlot::SponsorSlot(const Services &services, SponsorState &state, Form form)
    : m_services(services)
    , m_state(state)
    , m_form(form)
    , m_work(state)
{
}

void SponsorSlot::open(const QUuid &session, const SponsorSummary &summary, const QString &token)
{
    close();
    m_token = token;
    // Lets the page's own text load as the first main-frame navigation. It must be set before
    // loadText().
    m_awaitsOwnText = true;
    m_recorded = false;
    const WebViewOptions options{.isOffTheRecord = true, .isInline = true, .hostFunctions = {u"height"_s, u"ads"_s}};
    m_page = new WebPage(
        m_services.web, std::bind_front(&SponsorSlot::allows, this), WebTimeouts{.answer = patience}, options);
    m_page->setParent(this);
    connect(m_page, &WebPage::messagePosted, this, &SponsorSlot::hearMessage);
    m_page->loadText(SponsorPage::text(m_form == Form::workingBanner, session, summary),
        m_services.backendSettings.site.resolved(u"/"_s));
    m_work.start(closeWhenSilent());
    emit pageChanged();
}

void SponsorSlot::close()
{
    if (!m_page)
        return;
    m_work.stop();
    // Cut off before the deferred deletion, as the old page could otherwise still post messages
    // that would be taken for a new page's.
    m_page->disconnect(this);
    // Its own message may be what closes the slot.
    std::exchange(m_page, nullptr)->deleteLater();
    m_height = 0;
    emit pageChanged();
}

bool SponsorSlot::allows(const WebNavigation &navigation)
{
    const QUrl address = safeAddress(navigation.url.toString(QUrl::FullyEncoded));
    if (navigation.link != WebNavigation::Link::none && !address.isEmpty()) {
        m_state.openInBrowser(address);
        return false;
    }
    // Frames return before the exchange below, so they can't use up the one permission meant for
    // the page's own text.
    if (navigation.target != WebNavigation::Target::mainFrame)
        return true;
    return std::exchange(m_awaitsOwnText, false) || navigation.url.host() == m_services.backendSettings.site.host();
}

void SponsorSlot::hearMessage(const WebMessage &message)
{
    if (message.function == u"ads")
        m_work.start(askSite(message));
    else
        noteReport(message.body);
}

void SponsorSlot::noteReport(const QJsonValue &report)
{
    if (const std::optional<SlotDelivery> delivery = SponsorPage::deliveryIn(report)) {
        // The first delivery counts and later ones from the same page are dropped; open() resets
        // this.
        if (!std::exchange(m_recorded, true))
            emit deliveryReported(*delivery);
    } else if (const std::optional<QString> status = SponsorPage::statusIn(report)) {
        emit statusReported(*status);
    } else if (const std::optional<double> height = SponsorPage::heightIn(report)) {
        m_height = *height;
    }
}

Task<> SponsorSlot::askSite(WebMessage message)
{
    const auto request = SponsorPage::requestIn(message.body, m_services.backendSettings.site, m_token);
    // A message that makes no valid request is answered with empty text, so the page isn't left
    // waiting.
    if (!request) {
        m_page->answer(message, u""_s);
        co_return;
    }
    // close() stops this work before it lets go of the page, so m_page is still the asking page
    // after the wait.
    const HttpReply reply = co_await replyOrNone(m_services.backend.http(), *request);
    if (reply.status == 200 || reply.status == 204)
        m_page->answer(message, QString::fromUtf8(reply.body));
    else
        m_page->reject(message, u"Ad request failed"_s);
}

// A page in an endless loop would keep the processor busy for as long as it has its place, and one whose process has
// died would leave a gap there.
Task<> SponsorSlot::closeWhenSilent()
{
    try {
        while (true) {
            co_await delay(patience);
            // The result doesn't matter, only that one comes. With 30 seconds of patience, a page
            // that hangs right after an answer is given up after about 60: 30 until the next
            // question and 30 waiting for it.
            co_await m_page->evaluate(u"return null"_s);
        }
    } catch (const Problem &) {
    }
    // Must precede close(): BannerFallback::finish() returns without a report when the page is
    // already gone.
    emit statusReported(u"Timed out"_s);
    close();
}
