#pragma once

#include "engine/schedule/ScheduledTask.h"

#include <QJsonObject>

/// What the model asks to be done with a scheduled task, and how it is told of one.
namespace TaskRequest {
/// The task as it would be after the "action" of the arguments: create, update, pause, resume or delete. `tasks` are
/// those that the model may name by "id". Throws a Problem, in words for the model.
ScheduledTask changed(const QJsonObject &arguments, const QList<ScheduledTask> &tasks, Date now);

/// "Tests · Daily · NEXT RUN · Active", and the prompt on the next line.
QString summary(const ScheduledTask &task, const QString &nextRun);
/// The same for the model: after the task's id, and with a time that it can send back.
QString entry(const ScheduledTask &task);
}
