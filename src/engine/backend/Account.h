#pragma once

#include "base/Record.h"

#include <QList>
#include <QString>

#include <chrono>
#include <optional>

using TimePoint = std::chrono::system_clock::time_point;

/// How much of its allowance an account has used. The backend and the library know the fields by these names.
struct Usage
{
    std::optional<bool> credits = {};
    /// Shown as a share of the limit.
    std::optional<bool> metered = {};
    std::optional<int> window_hours = {};
    std::optional<QList<Usage>> windows = {};
    qint64 used = 0;
    qint64 limit = 0;
    /// Seconds since 1970.
    std::optional<double> reset_at = {};

    bool operator==(const Usage &) const = default;

    enum class MeterColor { red, yellow, green };

    /// From 0 to 1.
    double shareLeft() const;
    int percentLeft() const;
    /// Green while much of the limit is left, then yellow, then red.
    MeterColor remainingColor() const;
    /// "40 of 100 left", or "40% left" when metered.
    QString balanceLabel() const;
    /// The counters to show: those of five hours and of a week when there are any, else these.
    QList<Usage> displayWindows(TimePoint now = std::chrono::system_clock::now()) const;

private:
    qint64 left() const;
};
BOOST_DESCRIBE_STRUCT(Usage, (), (credits, metered, window_hours, windows, used, limit, reset_at))

/// The account as the backend describes it. The fields have the names they have there and in the library.
struct Account
{
    std::optional<bool> working_banner = {};
    /// The bearer token. It goes nowhere but to the backend and the model service.
    QString token;
    QString plan;
    std::optional<QString> tier = {};
    std::optional<Usage> usage = {};
    std::optional<bool> apple = {};
    std::optional<bool> google = {};

    bool operator==(const Account &) const = default;

    /// Else it is a guest's.
    bool isSignedIn() const { return apple.value_or(false) || google.value_or(false); }
    /// The usage that is worth showing: it has a limit and has not begun anew since.
    std::optional<Usage> balance(TimePoint now = std::chrono::system_clock::now()) const;
};
BOOST_DESCRIBE_STRUCT(Account, (), (working_banner, token, plan, tier, usage, apple, google))
