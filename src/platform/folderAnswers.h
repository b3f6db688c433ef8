#pragma once

#include "base/Task.h"

#include <QString>

/// Asked before the main thread looks at a folder. One that can hang is tried in the background first: false when it is
/// not there, or says nothing for two seconds. For any other it is true at once.
Task<bool> folderAnswers(QString path);
