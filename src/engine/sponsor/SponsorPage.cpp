/*
 * Builds the HTML of an ad page and checks the JSON messages that come back from it. text() puts
 * the stylesheet, the script and three values into one document. Each of the other functions takes
 * one message and gives a plain value, or nothing when the message doesn't fit. No state is kept
 * between calls.
 */
#include "engine/sponsor/SponsorPage.h"

#include "platform/Resources.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonObject>

using namespace Qt::StringLiterals;

static QString sponsorResource(const QString &name)
{
    QFile file(Resources::file(u"sponsor/"_s + name));
    return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

QString SponsorPage::text(bool workingBanner, const QUuid &placement, const SponsorSummary &summary)
{
    // All five values go in with one call of arg(), so a "%2" inside the stylesheet or the script
    // stays as it is. A closing script tag in the script file would end the element early; with
    // the backslash it means the same inside a JavaScript string.
    return u"<!doctype html><html class=\"light\"><meta name=\"referrer\" content=\"no-referrer\"><style>\n%1\n</style>"
           "<body><div id=\"slot\"></div><script>"
           "window.workingBanner=%2;window.placementID=\"%3\";window.sponsorSummary=%4;\n%5\n</script></body></html>"_s
               .arg(sponsorResource(u"ads.css"_s), workingBanner ? u"true"_s : u"false"_s,
                   placement.toString(QUuid::WithoutBraces).toUpper(), summary.scriptValue(),
                   sponsorResource(u"ads.js"_s).replace(u"</script"_s, u"<\\/script"_s));
}

std::optional<SlotDelivery> SponsorPage::deliveryIn(const QJsonValue &message)
{
    // The known names are filtered in their own order and then compared with the message, so a
    // strange name, a repeated one or the reverse order fails. An empty array passes.
    const QJsonValue attempted = message[u"attempted"], filled = message[u"filled"];
    QStringList known{u"pelora"_s, u"talvoro"_s};
    known.removeIf([&attempted](const QString &provider) { return !attempted.toArray().contains(provider); });
    // Compared with a QJsonArray, Qt 6.8 takes any other value for an empty one.
    const QJsonValue asked = QJsonArray::fromStringList(known);
    if (attempted != asked || !filled.isBool())
        return std::nullopt;
    return SlotDelivery{known, filled.toBool()};
}

std::optional<QString> SponsorPage::statusIn(const QJsonValue &message)
{
    static const QStringList known{
        u"Shown · Pelora"_s, u"Shown · Talvoro"_s, u"No ad returned"_s, u"Request failed"_s, u"Timed out"_s};
    return known.contains(message.toString()) ? std::optional(message.toString()) : std::nullopt;
}

std::optional<double> SponsorPage::heightIn(const QJsonValue &message)
{
    // A height of 250 becomes 100, and -5 becomes 0.
    return message.isDouble() ? std::optional(std::clamp(message.toDouble(), 0.0, 100.0)) : std::nullopt;
}

std::optional<HttpRequest> SponsorPage::requestIn(const QJsonValue &message, const QUrl &site, const QString &token)
{
    const QString path = u"/api/talvoro/v1/monetize/append"_s;
    // The limit counts bytes of UTF-8: 32,767 pass, 32,768 don't. The path must be exactly this
    // one, so the page can't pick another address of the site.
    const QByteArray body = message[u"body"].toString().toUtf8();
    if (message[u"path"] != path || !message[u"body"].isString() || body.size() >= 32'768)
        return std::nullopt;
    return HttpRequest{
        .url = site.resolved(path),
        .method = "POST",
        .headers = {{"Authorization", "Bearer " + token.toUtf8()}, {"Content-Type", "application/json"}},
        .body = body,
    };
}
