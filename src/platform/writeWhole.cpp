#include "platform/writeWhole.h"

// A disk that is nearly full takes a part without a reason. Only the next attempt fails with one.
bool writeWhole(QFileDevice &file, const QByteArray &bytes)
{
    for (qint64 written = 0; written < bytes.size();) {
        const qint64 count = file.write(bytes.constData() + written, bytes.size() - written);
        if (count <= 0)
            return false;
        written += count;
    }
    return true;
}
