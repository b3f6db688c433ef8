#include "engine/relay/replyText.h"

#include <QJsonDocument>

QString replyText(const QByteArray &events)
{
    static constexpr QByteArrayView start = "data:";
    QString text;
    for (const QByteArray &line : events.split('\n')) {
        if (line.startsWith(start))
            text += QJsonDocument::fromJson(line.sliced(start.size()))[u"choices"][0][u"delta"][u"content"].toString();
    }
    return text;
}
