/*
 * Builds HTTP requests from a route, an optional token and JSON, sends them through Http and makes
 * an Account of the reply. Calls for an account or for sign-in throw a Problem when they fail.
 * settle and report don't tell their caller about a failed delivery, because isDelivered turns a
 * Problem into false.
 */
#include "engine/backend/Backend.h"

#include "base/JsonReader.h"
#include "base/JsonWriter.h"
#include "base/Problem.h"
#include "base/Timing.h"
#include "engine/backend/checkStatus.h"
#include "platform/Settings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
// Picks the usage out of a reply whose other fields readAccount reads by hand.
struct AccountInfo
{
    std::optional<Usage> usage;
};
BOOST_DESCRIBE_STRUCT(AccountInfo, (), (usage))
}

static std::optional<bool> truthOf(const QJsonValue &value)
{
    if (value.isBool())
        return value.toBool();
    // 1 and 0 count as true and false. Anything else, such as 2, "1" or a missing value, gives
    // std::nullopt.
    return value == 0 || value == 1 ? std::optional(value == 1) : std::nullopt;
}

// Whoever has sent a token gets an answer without one.
static Account readAccount(const QByteArray &reply, const QString &token)
{
    const QJsonObject json = QJsonDocument::fromJson(reply).object();
    if (token.isEmpty() || !json["plan"].isString())
        return fromJson<Account>(reply);
    // apple and google are not filled in here, so isSignedIn() is false for this account until
    // somebody sets them.
    const QJsonValue tier = json["tier"];
    return {
        .working_banner = truthOf(json["working_banner"]),
        .token = token,
        .plan = json["plan"].toString(),
        .tier = tier.isString() ? std::optional(tier.toString()) : std::nullopt,
        .usage = fromJson<AccountInfo>(reply).usage,
    };
}

static void checkAccountStatus(const HttpReply &reply, const QString &route)
{
    // These two depend on the route, which checkStatus isn't told, so they have to come first.
    if (reply.status == 401 && route.startsWith(u"login"))
        throw Problem(u"Sign-in expired. Please try again."_s);
    if (reply.status == 429 && route == u"signup")
        throw Problem(u"Too many sign-ups. Try again in an hour or use an existing account."_s);
    checkStatus(reply.status, reply.headers.contains("retry-after"));
}

Backend::Backend(Http &http, Settings &settings, const QUrl &address)
    : m_http(http)
    , m_settings(settings)
    , m_address(address.toString())
{
    // request() puts its own slash before the route, and there would be two.
    if (m_address.endsWith(u'/'))
        m_address.chop(1);
}

HttpRequest Backend::request(const QByteArray &method, const QString &route, const QString &token) const
{
    HttpRequest request{.url = m_address + u'/' + route, .method = method};
    if (!token.isEmpty())
        request.headers.emplaceBack("Authorization", "Bearer " + token.toUtf8());
    return request;
}

HttpRequest Backend::post(const QString &route, const QString &token, const QByteArray &json) const
{
    HttpRequest posting = request("POST", route, token);
    posting.headers.emplaceBack("Content-Type", "application/json");
    posting.body = json;
    return posting;
}

Task<Account> Backend::requestAccount(QString route, QJsonObject body, QString token)
{
    HttpRequest call = post(route, token, QJsonDocument(body).toJson(QJsonDocument::Compact));
    if (route == u"account") {
        call.headers.emplaceBack("X-Morvik-Device", installation().toUtf8());
        call.headers.emplaceBack("X-Morvik-Usage", "2");
    }
    const HttpReply reply = co_await m_http.send(std::move(call));
    checkAccountStatus(reply, route);
    // Only the reading is inside, so a Problem from the status check reaches the caller unchanged.
    try {
        co_return readAccount(reply.body, token);
    } catch (const JsonError &) {
        throw Problem(u"Brindlark returned an invalid response."_s);
    }
}

Task<QString> Backend::googleClient()
{
    const HttpReply reply = co_await m_http.send(request("GET", u"login/google"_s));
    // A reply that is no JSON gives an empty string here, and ends in the same Problem as a
    // missing id.
    const QString client = QJsonDocument::fromJson(reply.body)[u"client_id"].toString();
    if (reply.status != 200 || client.isEmpty())
        throw Problem(u"Google sign-in is unavailable. Try Apple."_s);
    co_return client;
}

// A token travels only where nobody can read it.
bool Backend::canReport(const QString &token) const
{
    return !token.isEmpty() && m_address.startsWith(u"https://");
}

Task<bool> Backend::isDelivered(HttpRequest request)
{
    try {
        const HttpReply reply = co_await m_http.send(std::move(request));
        // A status such as 400 counts as delivered: the backend has got the request, and the same
        // one again would fare no better. Only 500 and above, or a Problem, is worth another try.
        co_return reply.status < 500;
    } catch (const Problem &) {
        co_return false;
    }
}

Task<> Backend::settle(TokenReceipt receipt, QString token)
{
    HttpRequest call = post(u"usage/settle"_s, token, toJson(receipt));
    call.limit = 4s;
    // Tried once, and dropped silently if the token may not travel.
    if (canReport(token))
        co_await isDelivered(std::move(call));
}

Task<> Backend::report(AdDelivery delivery, QString token)
{
    if (!canReport(token))
        co_return;
    HttpRequest call = post(u"ads/delivery"_s, token, toJson(delivery));
    call.limit = 7s;
    // Sends a copy, because the second try needs the request again. There is no third, so that one
    // may move it.
    if (co_await isDelivered(call))
        co_return;
    co_await delay(2s);
    co_await isDelivered(std::move(call));
}

QString Backend::installation() const
{
    const QString key = u"morvik.quota.installation"_s;
    // Made when it is first needed and then stored, so that later calls give the same id.
    if (!m_settings.value(key).isValid())
        m_settings.setValue(key, QUuid::createUuid().toString(QUuid::WithoutBraces));
    return m_settings.value(key).toString();
}
