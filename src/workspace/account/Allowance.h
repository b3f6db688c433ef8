#pragma once

#include "base/Scope.h"
#include "engine/backend/Account.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QVariantList>

struct Core;

/// How much the account has left, as the user reads it.
class Allowance : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool hasBalance READ hasBalance NOTIFY changed)
    /// From 0 to 1.
    Q_PROPERTY(double shareLeft READ shareLeft NOTIFY changed)
    Q_PROPERTY(Level level READ level NOTIFY changed)
    /// "70% left". Empty without a balance.
    Q_PROPERTY(QString percentLeft READ percentLeft NOTIFY changed)
    /// "Weekly · 70% left", or why there is no balance.
    Q_PROPERTY(QString summary READ summary NOTIFY changed)
    /// What stands below the summary, if anything.
    Q_PROPERTY(QString caption READ caption NOTIFY changed)
    /// For each window of time a list of metrics, each with a `label` and a `value`.
    Q_PROPERTY(QVariantList windows READ windows NOTIFY changed)

public:
    /// In the order of Usage::MeterColor.
    enum class Level { red, yellow, green };
    Q_ENUM(Level)

    explicit Allowance(Core &core);

    bool hasBalance() const { return m_balance.has_value(); }
    double shareLeft() const { return m_balance ? m_balance->shareLeft() : 0; }
    Level level() const { return m_balance ? Level(m_balance->remainingColor()) : Level::red; }
    QString percentLeft() const;
    QString summary() const;
    QString caption() const;
    QVariantList windows() const;

    /// Asks the backend for the figures of now.
    Q_INVOKABLE void refreshUsage();

signals:
    void changed();

private:
    void followAccount();
    Task<> expireAt(double resetTime);

    Core &m_core;
    bool m_hasAccount = false;
    /// The token and the plan to which the balance belongs.
    QString m_owner;
    std::optional<Usage> m_balance;
    Scope m_work;
};
