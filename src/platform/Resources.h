#pragma once

#include <QString>

/// The files and helper programs that come with ours, wherever it runs from: an installed package or a build folder.
///
/// `BRINDLARK_RESOURCES` names a folder that is searched first.
namespace Resources {
/// What runs our scripts.
inline constexpr char node[] = "/usr/bin/node";

/// A file of `resources/`, such as "workers/near.mjs". A missing one gets the path where it should be.
QString file(const QString &name);
/// A program of `helpers/`, such as "sandbox/brindlark-sandbox".
QString helper(const QString &name);
}
