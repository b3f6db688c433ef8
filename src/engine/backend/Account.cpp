/*
 * Works out what is left of an allowance and how it is shown. Share, percentage, color and label
 * all build on left(), which never falls below zero. balance and the choice of windows skip a
 * counter whose reset time has passed; one without such a time stays current.
 */
#include "engine/backend/Account.h"

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

static bool isCurrent(const Usage &usage, TimePoint now)
{
    return !usage.reset_at || *usage.reset_at > std::chrono::duration<double>(now.time_since_epoch()).count();
}

qint64 Usage::left() const
{
    return std::max(limit - std::max(used, qint64(0)), qint64(0));
}

double Usage::shareLeft() const
{
    return limit < 1 ? 0 : double(left()) / double(limit);
}

int Usage::percentLeft() const
{
    return int(std::round(shareLeft() * 100));
}

Usage::MeterColor Usage::remainingColor() const
{
    const double share = shareLeft();
    // The bounds belong to the lower color: 15 of 100 is red, 40 is yellow, 41 is green.
    return share <= 0.15 ? MeterColor::red : share <= 0.4 ? MeterColor::yellow : MeterColor::green;
}

QString Usage::balanceLabel() const
{
    if (!metered.value_or(false))
        return u"%1 of %2 left"_s.arg(left()).arg(limit);
    const int percent = percentLeft();
    // 1 of 1000 rounds to 0%, which would look used up.
    return percent == 0 && left() > 0 ? u"<1% left"_s : u"%1% left"_s.arg(percent);
}

QList<Usage> Usage::displayWindows(TimePoint now) const
{
    QList<Usage> shown;
    if (metered.value_or(false) && windows) {
        for (const int hours : {5, 168}) {
            const auto window = std::ranges::find(*windows, hours, &Usage::window_hours);
            if (window == windows->end() || window->limit <= 0 || !isCurrent(*window, now))
                continue;
            shown.append(*window);
            // balanceLabel asks each window itself, so the copy takes over the flag.
            shown.last().metered = true;
        }
    }
    return shown.isEmpty() ? QList{*this} : shown;
}

std::optional<Usage> Account::balance(TimePoint now) const
{
    return usage && usage->limit >= 1 && isCurrent(*usage, now) ? usage : std::nullopt;
}
