#pragma once

#include "base/Scope.h"

#include <QObject>
#include <QProperty>

#include <optional>

class AccountState;
class WindowState;

/// The model service is overloaded and wants to be left alone for a while.
class ProviderPause : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool isActive READ isActive NOTIFY changed)

public:
    ProviderPause(WindowState &window, AccountState &account);

    bool isActive() const { return m_isActive; }

    /// The model service has answered with this status. Begins a pause if it asks for one, replacing an earlier one.
    void recordResponse(int status, const std::optional<QString> &retryAfter);

signals:
    void changed();

private:
    Task<> wait(std::chrono::seconds time);

    AccountState &m_account;
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(ProviderPause, bool, m_isActive, false, &ProviderPause::changed)
    Scope m_work;
};
