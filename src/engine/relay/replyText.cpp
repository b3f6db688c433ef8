#include "engine/relay/replyText.h"

#include <QJsonDocument>

#include <algorithm>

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
    const QList<QByteArray> lines = events.split('\n');
    // Only one of the last lines gives a reason, and a long reply has thousands.
    const auto end = std::find_if(lines.crbegin(), lines.crend(),
        [](const QByteArray &line) { return choiceIn(line)[u"finish_reason"].isString(); });
    return end != lines.crend() && choiceIn(*end)[u"finish_reason"] == QStringLiteral("length");
}
