#include "engine/account/GoogleChallenge.h"

#include "platform/Crypto.h"

#include <QUrlQuery>

using namespace Qt::StringLiterals;

QUrl GoogleChallenge::authorization(const QUrl &endpoint, const QString &client, quint16 port) const
{
    const QByteArray challenge =
        Crypto::sha256(verifier.toUtf8()).toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals);
    const OAuth::Query query{
        {"client_id", client},
        {"redirect_uri", u"http://127.0.0.1:%1/"_s.arg(port)},
        {"response_type", u"code"_s},
        {"scope", u"openid"_s},
        {"nonce", OAuth::digestOf(nonce)},
        {"state", state},
        {"code_challenge_method", u"S256"_s},
        {"code_challenge", QString::fromLatin1(challenge)},
    };
    return OAuth::withQuery(endpoint, query);
}

std::optional<QString> GoogleChallenge::response(const QString &request, quint16 port) const
{
    const QStringList lines = request.split(u"\r\n"_s);
    const QStringList words = lines.first().split(u' ', Qt::SkipEmptyParts);
    if (words.size() != 3 || words[0] != u"GET" || !words[1].startsWith(u"/?"))
        return std::nullopt;
    // Any site can make its own name mean 127.0.0.1.
    if (!lines.contains(u"host: 127.0.0.1:%1"_s.arg(port), Qt::CaseInsensitive))
        return std::nullopt;
    const QUrlQuery query{QUrl(words[1])};
    if (query.allQueryItemValues(u"state"_s) != QStringList{state})
        return std::nullopt;
    return query.queryItemValue(u"code"_s, QUrl::FullyDecoded);
}
