#include "workspace/computer/ComputerSession.h"

#include "base/Cell.h"
#include "base/Characters.h"
#include "base/Problem.h"
#include "base/Signal.h"
#include "base/Timing.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QScopeGuard>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

QString ComputerSession::proposal() const
{
    if (!m_pending)
        return {};
    // On one line, so that a long label can't push the new text out of sight.
    const QString label = nameOnOneLine(m_pending->target.label);
    // Only commands can ask, and one may have been allowed long ago.
    return u"A command of the agent asks for this.\n"_s +
           withHiddenMarked(
               m_pending->text ? u"Replace “%1” with\n%2"_s.arg(label, *m_pending->text) : u"Click “%1”?"_s.arg(label));
}

Task<QString> ComputerSession::run(QByteArray body)
{
    if (m_isRevoked || m_running || body.size() > 4'096)
        throw Problem(u"Computer use unavailable or busy."_s);
    m_running.emplace();
    const auto becomeIdle = qScopeGuard([this] {
        std::exchange(m_running, std::nullopt)->request_stop();
        setPending(std::nullopt);
    });

    const QJsonObject request = QJsonDocument::fromJson(body).object();
    if (!request[u"action"].isString())
        throw Problem(u"Pass one JSON object with an action."_s);
    if (request[u"action"] == "read"_L1)
        co_return co_await read();

    const Review review = reviewOf(request);
    // Whatever becomes of this step, the next one needs a new read.
    m_elements.clear();
    const bool mayAct = co_await isAllowed(review);
    if (!mayAct)
        throw Problem(u"Action denied or timed out."_s);
    co_await m_window->apply(review.target, review.text, m_running->get_token());
    co_return u"Action accepted. Inspect the window to verify the result."_s;
}

Task<QString> ComputerSession::read()
{
    const QList<ComputerElement> elements = co_await m_window->read(m_running->get_token());
    if (m_isRevoked)
        throw Problem(u"Sharing stopped."_s);
    m_elements = elements;
    QJsonArray list;
    for (const ComputerElement &element : elements) {
        QJsonObject entry{{u"id"_s, element.id.toString(QUuid::WithoutBraces).toUpper()}, {u"role"_s, element.role},
            {u"label"_s, element.label}};
        if (!element.action.isEmpty())
            entry[u"action"] = element.action;
        list.append(entry);
    }
    co_return QString::fromUtf8(QJsonDocument(list).toJson(QJsonDocument::Compact));
}

ComputerSession::Review ComputerSession::reviewOf(const QJsonObject &request) const
{
    const auto target = std::ranges::find(m_elements, QUuid(request[u"id"].toString()), &ComputerElement::id);
    const QString action = request[u"action"].toString(), text = request[u"text"].toString();
    const bool isClick = action == u"click" && (request[u"text"].isUndefined() || request[u"text"].isNull());
    const bool isText =
        action == u"type" && !text.isEmpty() && !Characters::areMoreThan(512, text) && !Characters::hasHidden(text);
    if (target == m_elements.end() || target->action != action || !(isClick || isText))
        throw Problem(u"Unsupported action or stale control."_s);
    return {QUuid::createUuid(), *target, isText ? std::optional(text) : std::nullopt};
}

Task<bool> ComputerSession::isAllowed(Review review)
{
    const BootClock::time_point deadline = BootClock::now() + 60s;
    m_isApproved = false;
    setPending(review);
    while (m_pending && BootClock::now() < deadline)
        co_await Signal(this, &ComputerSession::pendingChanged, BootClock::timerFor(deadline));
    co_return m_isApproved && !m_isRevoked && BootClock::now() < deadline;
}

void ComputerSession::respond(const QUuid &id, bool allow)
{
    if (!m_pending || m_pending->id != id)
        return;
    m_isApproved = allow;
    setPending(std::nullopt);
}

void ComputerSession::revoke()
{
    m_isRevoked = true;
    if (m_running)
        m_running->request_stop();
    m_elements.clear();
    setPending(std::nullopt);
}

void ComputerSession::setPending(const std::optional<Review> &review)
{
    if (std::exchange(m_pending, review) || review)
        emit pendingChanged();
}
