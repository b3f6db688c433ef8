#pragma once

#include "platform/Descriptor.h"

#include <QString>

/// A new private folder among the temporary files. It is removed with this object, unless it was handed over.
class ScratchFolder
{
public:
    /// Throws a Problem when it can't be made.
    ScratchFolder();
    ~ScratchFolder();
    Q_DISABLE_COPY(ScratchFolder)

    const QString &path() const { return m_path; }
    /// Leaves the removal to the sandbox that has been started with it.
    void handOver() { m_isHandedOver = true; }

private:
    QString m_path;
    Descriptor m_lock;
    bool m_isHandedOver = false;
};
