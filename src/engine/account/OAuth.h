#pragma once

#include <QList>
#include <QUrl>

/// What the sign-ins with Apple and with Google have in common.
namespace OAuth {
using Query = QList<std::pair<QByteArray, QString>>;

/// A UUID in capitals, which nobody can guess.
QString randomText();
/// The provider gets only this of the nonce, so that a stolen token is of no use without the nonce itself.
QString digestOf(const QString &nonce);
QUrl withQuery(QUrl endpoint, const Query &items);
}
