#pragma once

#include "base/Scope.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QUrl>

struct Core;

/// The sheet that clones a repository into a new folder. Opening it empties it.
class CloneState : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString address READ address WRITE setAddress NOTIFY changed)
    Q_PROPERTY(bool busy READ isBusy NOTIFY changed)
    Q_PROPERTY(QString failure READ failure NOTIFY changed)
    Q_PROPERTY(bool canChoose READ canChoose NOTIFY changed)

public:
    explicit CloneState(Core &core);

    QString address() const { return m_address; }
    void setAddress(const QString &address) { m_address = address; }
    bool isBusy() const { return m_busy; }
    QString failure() const { return m_failure; }
    bool canChoose() const { return !isBusy() && !address().trimmed().isEmpty(); }

    /// Asks for the new folder and clones into it. Then it closes the sheet, or says why not.
    Q_INVOKABLE void choose();

signals:
    void changed();
    void cloned(const QUrl &folder);

private:
    Task<> cloneToChosenFolder(QString address);
    void followSheet();

    Core &m_core;
    bool m_isShown = false;
    Q_OBJECT_BINDABLE_PROPERTY(CloneState, QString, m_address, &CloneState::changed)
    Q_OBJECT_BINDABLE_PROPERTY(CloneState, bool, m_busy, &CloneState::changed)
    Q_OBJECT_BINDABLE_PROPERTY(CloneState, QString, m_failure, &CloneState::changed)
    Scope m_work;
};
