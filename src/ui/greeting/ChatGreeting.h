/*
 * Gives QML a fixed placeholder and a title that depends on the local hour of the moment passed
 * in.
 */
#pragma once

#include <QDateTime>
#include <QObject>
#include <qqmlintegration.h>

/// The words of a chat that has not begun.
class ChatGreeting : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString placeholder READ placeholder CONSTANT)

public:
    static QString placeholder() { return QStringLiteral("Ask anything freely"); }

    Q_INVOKABLE static QString title(const QDateTime &at)
    {
        const int hour = at.toLocalTime().time().hour();
        // The evening runs across midnight: 4:59 still belongs to it, 5:00 is morning and 18:00 is
        // evening again.
        if (hour < 5 || hour >= 18)
            return QStringLiteral("Evening!");
        return hour < 12 ? QStringLiteral("Morning!") : QStringLiteral("Afternoon!");
    }
};
