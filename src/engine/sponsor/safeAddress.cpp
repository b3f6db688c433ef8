#include "engine/sponsor/safeAddress.h"

QUrl safeAddress(const QString &text)
{
    const QUrl url(text);
    const bool isSafe = text.startsWith(u"https://") && url.isValid() && !url.host().isEmpty() &&
                        !url.authority(QUrl::FullyEncoded).contains(u'@');
    return isSafe ? url : QUrl();
}
