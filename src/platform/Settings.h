#pragma once

#include <QObject>
#include <QVariant>

class QSettings;

/// The small values that outlive the program, by their keys. All views of a value see it change.
class Settings : public QObject
{
    Q_OBJECT

public:
    /// In the user's own settings file, or in the given one.
    explicit Settings(const QString &file = {});
    ~Settings() override;

    QVariant value(const QString &key, const QVariant &otherwise = {}) const;
    void setValue(const QString &key, const QVariant &value);

signals:
    void changed(const QString &key);

private:
    std::unique_ptr<QSettings> m_settings;
};
