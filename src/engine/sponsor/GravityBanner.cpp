/*
 * Builds the request for a banner in one of two shapes. When rotating, topic and turn travel as
 * headers and no body is set here; otherwise textForProvider() puts them into a JSON body, with
 * the topic spelled out by sentence(). Both shapes start from Backend::request(), which gets the
 * token.
 */
#include "engine/sponsor/GravityBanner.h"

#include "engine/backend/Backend.h"

#include <QJsonArray>
#include <QJsonDocument>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static QByteArray textForProvider(const QString &turn, SponsorTopic topic)
{
    // The message is worded by sentence(), so what goes out as the user's words is a fixed text
    // chosen by topic, not anything the user typed.
    const QJsonObject message{{"role", "user"}, {"content", GravityBanner::sentence(topic)}};
    // BannerCreative::decode() checks offers against these same two constants, so request and
    // answer have to agree on them.
    const QJsonObject place{{"placement", GravityBanner::placement}, {"placement_id", GravityBanner::placementID},
        {"max_ad_text_chars", 90}};
    const QJsonObject text{
        {"sessionId", turn},
        {"user", QJsonObject{{"id", "anonymous"}}},
        {"consent", QJsonObject{{"gpc", true}}},
        {"messages", QJsonArray{message}},
        {"placements", QJsonArray{place}},
        {"device", QJsonObject{{"os", "macos"}, {"device_type", "desktop"}, {"ua", "Brindlark/macOS"}}},
        {"supportsSpec", false},
    };
    return QJsonDocument(text).toJson(QJsonDocument::Compact);
}

HttpRequest GravityBanner::request(
    const Backend &backend, const QUuid &turn, const QString &token, bool rotating, SponsorTopic topic)
{
    // Header and body carry the turn in the same form, such as
    // "67C8770B-44F1-410A-AB9A-F9B5446F13EE".
    const QString turnText = turn.toString(QUuid::WithoutBraces).toUpper();
    HttpRequest request = backend.request("POST", rotating ? u"mac/banner"_s : u"ad"_s, token);
    request.limit = 7s;
    if (rotating) {
        request.headers.emplaceBack("X-Morvik-Topic", textOf(topic));
        // Nothing is lost in Latin-1, as the text holds only hexadecimal digits and hyphens.
        request.headers.emplaceBack("X-Morvik-Turn", turnText.toLatin1());
    } else {
        request.headers.emplaceBack("Content-Type", "application/json");
        request.body = textForProvider(turnText, topic);
    }
    return request;
}

QString GravityBanner::sentence(SponsorTopic topic)
{
    // There is no default case, so that a compiler can warn when a new topic has no sentence.
    // Until it gets one, it shares the general text at the end with `software`.
    switch (topic) {
    case SponsorTopic::deployment:
        return u"Cloud hosting and application deployment."_s;
    case SponsorTopic::mobile:
        return u"Mobile app development tools."_s;
    case SponsorTopic::database:
        return u"Database hosting and data storage."_s;
    case SponsorTopic::testing:
        return u"Software testing and debugging tools."_s;
    case SponsorTopic::design:
        return u"Interface design and prototyping tools."_s;
    case SponsorTopic::web:
        return u"Website and frontend development."_s;
    case SponsorTopic::git:
        return u"Source control and code collaboration."_s;
    case SponsorTopic::software:
        break;
    }
    return u"Software development tools."_s;
}
