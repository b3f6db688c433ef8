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

    enum class Start {
        first,
        /// The first has shown its window.
        second,
        /// There is a first, but it does not answer.
        unanswered,
    };
    /// Waits a little for a program that is just starting or ending.
    Start start();

public slots:
    /// Called from outside, by another start of the program.
    Q_SCRIPTABLE void Activate(const QVariantMap &platformData);

signals:
    void raised();

private:
    bool lock();
    bool raiseFirst(int milliseconds);

    // The lock goes when the file is closed, however the program ends.
    QFile m_lock;
};
