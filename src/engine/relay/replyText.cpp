#include "engine/relay/replyText.h"

#include <QJsonDocument>

static QJsonValue choiceIn(const QByteArray &line)
{
    static constexpr QByteArrayView start = "data:";
    return line.startsWith(start) ? QJsonDocument::fromJson(line.sliced(start.size()))[u"choices"][0] : QJsonValue();
}

QString replyText(const QByteArray &events)
{
    QString text;
    for (const QByteArray &line : events.split('\n'))
        text += choiceIn(line)[u"delta"][u"content"].toString();
    return text;
}

bool isCutOff(const QByteArray &events)
{
    // Only one of the last lines gives a reason, and a long reply has thousands.
    for (qsizetype start, end = events.size(); end > 0; end = start - 1) {
        start = events.lastIndexOf('\n', end - 1) + 1;
        const QJsonValue reason = choiceIn(events.sliced(start, end - start))[u"finish_reason"];
        if (reason.isString())
            return reason == QStringLiteral("length");
    }
    return false;
}
