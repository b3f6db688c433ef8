#pragma once

#include <QFile>

/// Files that other people wrote, from Debian's packages.
namespace RealFiles {
inline const QString jquery = "/usr/share/javascript/jquery/jquery.min.js";
inline const QString bootstrap = "/usr/share/javascript/bootstrap5/css/bootstrap.min.css";
inline const QString referencePage = "/usr/share/doc/debian-reference-common/docs/ch01.en.html";

inline QByteArray read(const QString &path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        qFatal("%s is missing. Run tools/install --test.", qPrintable(path));
    return file.readAll();
}
}
