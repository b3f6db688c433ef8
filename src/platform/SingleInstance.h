#pragma once

#include <QFile>
#include <QLocalServer>

/// Ensures that one program at a time works on a folder of data. Two would overwrite each other's changes.
///
/// The first holds a lock in the folder for as long as it lives, and listens there for others. That works without a
/// session bus, and programs on other folders may run beside it.
class SingleInstance : public QObject
{
    Q_OBJECT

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

signals:
    /// Another start of the program wants the window.
    void raised();

private:
    bool lock();
    bool raiseFirst(int milliseconds) const;
    void answer();

    const QString m_address;
    // The lock goes when the file is closed, however the program ends.
    QFile m_lock;
    QLocalServer m_server;
};
