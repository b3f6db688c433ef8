#include "engine/account/AppleChallenge.h"

#include "engine/backend/BackendSettings.h"

#include <QUrlQuery>

using namespace Qt::StringLiterals;

static QUrl redirectAddress(const BackendSettings &settings)
{
    return settings.site.adjusted(QUrl::RemovePort);
}

QUrl AppleChallenge::url() const
{
    const OAuth::Query query{
        {"client_id", settings.appleClient},
        {"redirect_uri", redirectAddress(settings).toString(QUrl::FullyEncoded)},
        {"response_type", u"code id_token"_s},
        {"response_mode", u"fragment"_s},
        {"nonce", OAuth::digestOf(nonce)},
        {"state", state},
    };
    return OAuth::withQuery(settings.appleAuthorization, query);
}

bool AppleChallenge::isApplePage(const QUrl &page) const
{
    return page.scheme() == u"https" &&
           (page.host() == settings.appleDomain || page.host().endsWith(u'.' + settings.appleDomain));
}

QJsonObject AppleChallenge::credential(const QUrl &redirect) const
{
    const QUrl server = redirect.adjusted(QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
    const bool isRoot = redirect.path().isEmpty() || redirect.path() == u"/";
    const QUrlQuery answer(redirect.fragment(QUrl::FullyEncoded));
    const QString token = answer.queryItemValue(u"id_token"_s, QUrl::FullyDecoded);
    if (server != redirectAddress(settings) || !isRoot || answer.queryItemValue(u"state"_s) != state || token.isEmpty())
        throw Problem(u"Apple sign-in didn’t finish. Please try again."_s);
    return {{u"identity_token"_s, token}, {u"nonce"_s, nonce}};
}
