#pragma once

#include "base/Problem.h"

#include <QObject>
#include <qqmlintegration.h>

/// What the window shows around the chats.
class WindowState : public QObject, public ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString error READ error NOTIFY errorChanged)

public:
    /// The lasting sentence about what went wrong.
    QString error() const { return m_error; }
    void setError(const QString &sentence);
    void hear(const Problem &problem) override { setError(problem.sentence()); }

signals:
    void errorChanged();

private:
    QString m_error;
};
