#pragma once

#include "base/Date.h"
#include "base/Record.h"

#include <QString>
#include <QUrl>
#include <QUuid>

#include <array>
#include <optional>

/// How often a task runs. Files and the user know it by textOf().
enum class ScheduleFrequency { once, hourly, daily, weekdays, weekly };
BOOST_DESCRIBE_ENUM(ScheduleFrequency, once, hourly, daily, weekdays, weekly)

/// In the order of the picker.
inline constexpr std::array allFrequencies{ScheduleFrequency::once, ScheduleFrequency::hourly, ScheduleFrequency::daily,
    ScheduleFrequency::weekdays, ScheduleFrequency::weekly};

constexpr const char *textOf(ScheduleFrequency frequency)
{
    constexpr std::array texts{"Once", "Hourly", "Daily", "Weekdays", "Weekly"};
    return texts[std::size_t(frequency)];
}

/// A prompt that starts a chat of its own at set times.
struct ScheduledTask
{
    QUuid id = QUuid::createUuid();
    /// Also the name of the chats that it starts.
    QString name = {};
    QString prompt = {};
    QUrl folder = {};
    /// A task that repeats keeps this time of day, and weekday.
    Date nextRun = Date::now() + 3600;
    ScheduleFrequency frequency = ScheduleFrequency::daily;
    bool paused = false;
    /// The chat of the latest run.
    QUuid resultID = {};
    /// What became of the latest run.
    QString status = {};

    // The folder and the account for which the task was saved. It runs only while both are still the same.
    std::optional<Date> projectCreated = {};
    std::optional<quint64> projectNumber = {};
    QString owner = {};

    /// Only while the clock change shifts the next run: the last run that had the chosen time.
    std::optional<Date> anchor = {};

    /// The status of a task that its last run has paused.
    static inline const QString finished = QStringLiteral("Last run");

    static constexpr std::array required{"id", "name", "prompt", "nextRun", "frequency", "paused"};
    bool operator==(const ScheduledTask &) const = default;

    // The user's choices. A new one ends a shift, and a finished task has runs again.
    void setTime(Date time)
    {
        if (std::exchange(nextRun, time) != time)
            beginAnew();
    }
    void setFrequency(ScheduleFrequency chosen)
    {
        if (std::exchange(frequency, chosen) != chosen)
            beginAnew();
    }

private:
    void beginAnew()
    {
        anchor.reset();
        if (status != finished)
            return;
        paused = false;
        status.clear();
    }
};
BOOST_DESCRIBE_STRUCT(ScheduledTask, (),
    (id, name, prompt, folder, nextRun, frequency, paused, resultID, status, projectCreated, projectNumber, owner,
        anchor))
