#pragma once

#include "base/Task.h"
#include "engine/updates/UpdateCache.h"
#include "engine/updates/UpdateSettings.h"
#include "platform/Resources.h"

class Http;

/// A version that is newer than the running one.
struct Update
{
    Release release;
    /// Empty when the package is in the cache already.
    QByteArray feed;

    bool isDownloaded() const { return feed.isEmpty(); }
};

/// Finds, downloads and installs the next package of the program. One of its tasks runs at a time, and each throws a
/// Problem when it fails.
class Updater
{
public:
    /// Tests name files of their own.
    struct Files
    {
        QString settings = Resources::file(QStringLiteral("updates.json"));
        QByteArray pkexec = "/usr/bin/pkexec";
    };

    /// Null for a program that was not released with a feed. Throws a Problem when the settings can't be used.
    static std::unique_ptr<Updater> create(Http &http, const Files &files);

    /// Returns std::nullopt when the program is up to date.
    Task<std::optional<Update>> check();
    Task<> download(Update update);
    /// Asks for an administrator's password and installs what was downloaded, unless the computer has that version by
    /// now. False when the question was dismissed. A begun installation goes on without the task.
    Task<bool> install(Release release);

private:
    Updater(Http &http, const Files &files, const UpdateSettings &settings);

    Task<QByteArray> fetchFeed();
    Task<> fetchPackage(Release release);

    Http &m_http;
    const Files m_files;
    /// As they were at the start, so with the running version.
    const UpdateSettings m_settings;
    const UpdateCache m_cache;
};
