#pragma once

#include <QObject>

class QDBusVariant;

/// Whether the user has animations switched on, from the desktop's own settings. True until they have answered.
class DesktopAnimations : public QObject
{
    Q_OBJECT

public:
    DesktopAnimations();

    bool areOn() const { return m_areOn; }

signals:
    void changed();

private slots:
    void hear(const QString &group, const QString &key, const QDBusVariant &value);

private:
    bool m_areOn = true;
};
