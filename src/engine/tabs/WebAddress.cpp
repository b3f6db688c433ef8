/*
 * Turns typed text and links into web addresses, and shortens an address for display. url() first
 * completes the text and then tests what QUrl has made of it; ofLink() ends in that same test.
 */
#include "engine/tabs/WebAddress.h"

#include <algorithm>

using namespace Qt::StringLiterals;

static bool beginsWithLoopback(const QString &address)
{
    // Only the part before the first slash counts, and the host must match as a whole:
    // "localhost:5173/a" gets HTTP, "localhost.example.com" gets HTTPS.
    const QString head = address.section(u'/', 0, 0, QString::SectionSkipEmpty).toLower();
    const QStringList hosts{u"localhost"_s, u"127.0.0.1"_s, u"[::1]"_s};
    return std::ranges::any_of(
        hosts, [&](const QString &host) { return head == host || head.startsWith(host + u':'); });
}

std::optional<QUrl> WebAddress::url(const QString &text)
{
    QString address = text.trimmed();
    if (address.contains(u' '))
        return std::nullopt;
    if (!address.contains(u"://"))
        address.prepend(beginsWithLoopback(address) ? u"http://"_s : u"https://"_s);

    const QUrl url(address);
    const bool isWeb = url.scheme() == u"http" || url.scheme() == u"https";
    // Not userInfo(), which misses an empty user.
    const bool hasUser = url.authority().contains(u'@');
    return url.isValid() && isWeb && !url.host().isEmpty() && !hasUser ? std::optional(url) : std::nullopt;
}

std::optional<QUrl> WebAddress::ofLink(const QUrl &link)
{
    // Completed like a typed text, "tel:112" would be the port 112 of a host named "tel".
    return link.host().isEmpty() ? std::nullopt : url(link.toString(QUrl::FullyEncoded));
}

QString WebAddress::brief(const QUrl &url)
{
    const QUrl::FormattingOptions form = QUrl::FullyEncoded | QUrl::RemoveUserInfo;
    const QString text = url.toString(form);
    const QString server = url.toString(form | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
    // A server part of 150 characters is kept whole, and only what follows it is cut.
    const qsizetype most = std::max<qsizetype>(120, server.size());
    return text.size() > most ? text.first(most) + u'…' : text;
}
