#pragma once

#include <QObject>

/// Hears from logind when the computer has slept. Where there is no logind it stays silent.
class SleepWatch : public QObject
{
    Q_OBJECT

public:
    SleepWatch();

signals:
    void woke();

private slots:
    void hear(bool isFallingAsleep);
};
