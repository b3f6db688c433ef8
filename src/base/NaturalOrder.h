#pragma once

class QString;

/// Natural sort order: "Page 9" before "page 10".
bool comesBefore(const QString &name, const QString &other);
