#pragma once

class QString;

/// The order in which people list names: "Page 9" before "page 10".
bool comesBefore(const QString &name, const QString &other);
