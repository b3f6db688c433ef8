#pragma once

#include <QString>
#include <QtEndian>

#include <filesystem>

/// Folders with real web sites.
namespace Sites {
/// Filled by the target test_packages. The macro names the folder of the tests or that of the benchmarks.
inline const QString packages = QT_TESTCASE_SOURCEDIR "/../tests/sites/node_modules";

/// An example of TodoMVC, such as "vanillajs".
inline QString todoMVC(const QString &example)
{
    return packages + "/todomvc/examples/" + example;
}

/// The sources of a new React project.
inline const QString viteTemplate = packages + "/create-vite/template-react-ts";

/// Makes a site the content of a project's folder.
inline void copy(const QString &site, const QString &project)
{
    std::filesystem::copy(site.toStdString(), project.toStdString(), std::filesystem::copy_options::recursive);
}

/// A WAV file for a player, with 8,000 bytes for each second.
inline QByteArray silence(quint32 bytes)
{
    const auto number = [](quint32_le value) { return QByteArray(reinterpret_cast<const char *>(&value), 4); };
    const QByteArray format = QByteArray::fromHex("10000000 0100 0100 401f0000 401f0000 0100 0800");
    return "RIFF" + number(quint32_le(bytes + 36)) + "WAVEfmt " + format + "data" + number(quint32_le(bytes)) +
           QByteArray(bytes, '\x80');
}
}
