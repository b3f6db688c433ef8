#pragma once

#include <QString>

#include <functional>
#include <memory>
#include <optional>
#include <type_traits>

/// Runs a function that looks at a file or folder, and gives what it returns: std::nullopt when the path lies on a
/// network that says nothing for two seconds. Further looks there are then given up at once, as long as that lasts.
///
/// The function may run on long after this, on another thread, so it takes copies: `[path] { … }`.
template <class Look>
auto lookBriefly(const QString &path, Look look) -> std::optional<std::invoke_result_t<Look>>;

/// For what any thread may ask: brief on the main thread, where a value that is not known is a default one. Elsewhere
/// it waits as any look does.
template <class Look>
auto lookWithoutFreezing(const QString &path, Look look) -> std::invoke_result_t<Look>;

/// As QFileInfo says it.
bool isReadable(const QString &path);

/// Whether looks at this path are given up at once.
bool isSilent(const QString &path);
/// What the user reads of a project there.
inline constexpr QLatin1StringView silentProject{
    "The project folder does not answer. Check its drive or network before continuing."};

/// The mount at which a look at this path can hang. Empty for any other path.
QString mountThatCanHang(const QString &path);
/// False when the look has not ended in time.
bool endsSoon(const QString &mount, std::function<void()> look);
bool isOnMainThread();

template <class Look>
auto lookBriefly(const QString &path, Look look) -> std::optional<std::invoke_result_t<Look>>
{
    const QString mount = mountThatCanHang(path);
    if (mount.isEmpty())
        return look();
    const auto found = std::make_shared<std::optional<std::invoke_result_t<Look>>>();
    const bool hasEnded = endsSoon(mount, [found, look = std::move(look)] { found->emplace(look()); });
    return hasEnded ? std::move(*found) : std::nullopt;
}

template <class Look>
auto lookWithoutFreezing(const QString &path, Look look) -> std::invoke_result_t<Look>
{
    return isOnMainThread() ? lookBriefly(path, std::move(look)).value_or(std::invoke_result_t<Look>()) : look();
}
