#include "engine/account/OAuth.h"

#include "platform/Crypto.h"

#include <QUuid>

QString OAuth::randomText()
{
    return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper();
}

QString OAuth::digestOf(const QString &nonce)
{
    return QString::fromLatin1(Crypto::sha256(nonce.toUtf8()).toHex());
}

// Not QUrlQuery, which leaves "+" and "%" in a value as they are.
QUrl OAuth::withQuery(QUrl endpoint, const Query &items)
{
    QByteArrayList encoded;
    for (const auto &[name, value] : items)
        encoded.append(name + '=' + QUrl::toPercentEncoding(value));
    endpoint.setQuery(QString::fromLatin1(encoded.join('&')));
    return endpoint;
}
