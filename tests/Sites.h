#pragma once

#include <QString>

/// Folders with real web sites.
namespace Sites {
/// An example of TodoMVC, such as "vanillajs". It comes with the target test_packages.
inline QString todoMVC(const QString &example)
{
    return QT_TESTCASE_SOURCEDIR "/sites/node_modules/todomvc/examples/" + example;
}
}
