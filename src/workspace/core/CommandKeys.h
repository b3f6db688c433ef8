#pragma once

#include <QObject>
#include <qqmlintegration.h>

/// The key sequences of those commands that a tooltip, a hint or a message names too. See Commands.qml for all of them.
class CommandKeys : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString newTab READ newTab CONSTANT)
    Q_PROPERTY(QString closeTab READ closeTab CONSTANT)
    Q_PROPERTY(QString rightPane READ rightPane CONSTANT)
    Q_PROPERTY(QString address READ address CONSTANT)
    Q_PROPERTY(QString back READ back CONSTANT)
    Q_PROPERTY(QString forward READ forward CONSTANT)
    Q_PROPERTY(QString newChat READ newChat CONSTANT)
    Q_PROPERTY(QString newProject READ newProject CONSTANT)
    Q_PROPERTY(QString openFolder READ openFolder CONSTANT)
    Q_PROPERTY(QString pickElement READ pickElement CONSTANT)
    Q_PROPERTY(QString stop READ stop CONSTANT)
    Q_PROPERTY(QString settings READ settings CONSTANT)

public:
    static QString newTab() { return QStringLiteral("Ctrl+T"); }
    static QString closeTab() { return QStringLiteral("Ctrl+W"); }
    static QString rightPane() { return QStringLiteral("Ctrl+Shift+B"); }
    static QString address() { return QStringLiteral("Ctrl+L"); }
    static QString back() { return QStringLiteral("Ctrl+["); }
    static QString forward() { return QStringLiteral("Ctrl+]"); }
    static QString newChat() { return QStringLiteral("Ctrl+N"); }
    static QString newProject() { return QStringLiteral("Ctrl+Shift+N"); }
    static QString openFolder() { return QStringLiteral("Ctrl+O"); }
    static QString pickElement() { return QStringLiteral("Ctrl+Alt+E"); }
    static QString stop() { return QStringLiteral("Ctrl+."); }
    static QString settings() { return QStringLiteral("Ctrl+,"); }
};
