#pragma once

#include <QObject>
#include <qqmlintegration.h>

/// The key sequences of those commands that a tooltip, a hint or a message names too. See Commands.qml for all of them.
class CommandKeys : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString newChat READ newChat CONSTANT)
    Q_PROPERTY(QString newProject READ newProject CONSTANT)
    Q_PROPERTY(QString openFolder READ openFolder CONSTANT)
    Q_PROPERTY(QString stop READ stop CONSTANT)

public:
    static QString newChat() { return QStringLiteral("Ctrl+N"); }
    static QString newProject() { return QStringLiteral("Ctrl+Shift+N"); }
    static QString openFolder() { return QStringLiteral("Ctrl+O"); }
    static QString stop() { return QStringLiteral("Ctrl+."); }
};
