#pragma once

#include <QFileDevice>

/// Writes to a file that was opened without a buffer. When this fails, the file's errorString() says why.
bool writeWhole(QFileDevice &file, const QByteArray &bytes);
