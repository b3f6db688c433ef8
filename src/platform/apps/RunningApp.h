#pragma once

#include "platform/apps/DesktopEntry.h"

/// Another process of this user that has a normal window, and is no part of the desktop itself.
struct RunningApp
{
    int pid = 0;
    /// The id of its desktop entry; without one, the class of its windows. Can be empty.
    QString identifier = {};
    QString name = {};
    /// The file name of what it runs, which may be an interpreter.
    QString program = {};
    /// Everything that its windows call it.
    QStringList windowClasses = {};
    std::optional<DesktopEntry> entry = {};

    /// Asks other programs and waits for them, so call it in the background.
    static QList<RunningApp> all();

    /// One of its windows calls itself like this entry. An office program has several entries for one process.
    bool isOf(const DesktopEntry &entry) const;

    static bool isAlive(int pid);
    /// Another process of this user runs a program with the file name of ours.
    static bool isOurProgramRunningTwice();
};
