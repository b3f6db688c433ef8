#pragma once

#include "engine/updates/Release.h"

/// The folder that holds one downloaded package and the feed that vouches for it. Its methods wait for the disk.
class UpdateCache
{
public:
    /// In the user's cache folder.
    UpdateCache();

    QString feedPath() const;
    QString packagePath() const;

    /// The release that is here whole, as it was signed, and newer than the program. Anything else is removed.
    std::optional<Release> verified(const UpdateSettings &settings) const;
    /// Replaces what is here by a feed, whose package is still to come. Throws a Problem when the disk refuses.
    void beginWith(const QByteArray &feed) const;
    void clear() const;

private:
    QString m_folder;
};
