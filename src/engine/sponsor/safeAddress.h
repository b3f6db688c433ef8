#pragma once

#include <QUrl>

/// The only kind of address that is fetched or opened for a sponsor: https, with a host, and without a user name or a
/// password. Empty for any other text.
QUrl safeAddress(const QString &text);
