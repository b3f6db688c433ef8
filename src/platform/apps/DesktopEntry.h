#pragma once

#include <QStringList>

#include <optional>

/// An installed application, as a file in one of the `applications` folders describes it. Reads the disk.
struct DesktopEntry
{
    /// Like "org.gnome.Calculator".
    QString id;
    QString file;
    /// In the user's language.
    QString name;
    /// The program and its arguments, without the placeholders for files.
    QStringList command;
    QString workingFolder;
    QString windowClass;
    QStringList categories;
    bool runsInTerminal = false;
    bool isInMenus = true;

    static QList<DesktopEntry> all();
    /// Only one that an administrator has installed. Those in the user's home can come from a program that the agent
    /// has worked, and start anything.
    static std::optional<DesktopEntry> findInstalled(const QString &id);

    /// Starts it so that it outlives our program and sees none of its settings. Gives the process; throws a Problem.
    int launch() const;
};
