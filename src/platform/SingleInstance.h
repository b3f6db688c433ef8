#pragma once

#include <QFile>
#include <QObject>

/// Sees to it that one program at a time works on a folder of data. Two would overwrite each other's changes.
///
/// The first holds a lock in the folder for as long as it lives, and its file says where the first can be reached on
/// the session bus: not under a name for all, because programs on other folders may run beside it.
class SingleInstance : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.Application")

public:
    explicit SingleInstance(const QString &folder);

    bool isFirst() const { return m_isFirst; }
    /// Has the first show its window. False when it can't be reached.
    bool raiseFirst();

public slots:
    /// Called from outside, by another start of the program.
    Q_SCRIPTABLE void Activate(const QVariantMap &platformData);

signals:
    void raised();

private:
    // The lock goes when the file is closed, however the program ends.
    QFile m_lock;
    bool m_isFirst = false;
};
