#pragma once

#include "base/Task.h"
#include "platform/ChildProcess.h"

/// Starts programs so that all that they start ends with them, restricted or not.
///
/// walled() and open() give what is to be started as a ChildProcess. When that shall end, or when our own program is
/// gone however it went, everything inside gets SIGTERM and a second later SIGKILL. `helpers/sandbox` does the work.
namespace Sandbox {
/// What a sandboxed program can use apart from the system's own files. All paths are absolute and exist.
struct Places
{
    /// Its working folder, by a path without links. It reads and writes there, but no `.git` and no file whose name
    /// promises a secret.
    QString project;
    /// Its HOME and TMPDIR.
    QString scratch;
    /// Files and folders that it reads and runs but can't change: its own executable, tools in the scratch folder.
    QStringList readOnly = {};
    /// The scratch folder is removed when everything inside has ended.
    bool removesScratch = false;
    /// For a program that asks the user before it runs a command: a folder in the scratch folder, as HOME and TMPDIR of
    /// its commands. What the program runs through $SHELL then gets walls of its own, and can't reach the program.
    QString commands = {};
    /// What the program writes and its commands can read.
    QStringList shown = {};
};

/// Throws a Problem with the reason when this system can't set up the sandbox. Only the first time takes long, some 100
/// ms.
Task<> check();

Program walled(const Program &program, const Places &places);
/// Without restrictions. With ChildProcess::terminateAlone() only the program itself ends, and what it has started for
/// the user goes on.
Program open(const Program &program, const QString &scratch, bool removesScratch = true);

/// Git in a folder that somebody else may have filled: the filters that its settings name can change nothing but the
/// repository, and have no network. Where the system allows no sandbox, git runs only if there are no such filters.
Program walledGit(const Program &git, const QString &folder);

/// Git without walls. The commands of walled() programs that can write in the folder stand still until it begins a
/// hook, because a link that takes a folder's place at the right moment would lead git out of the project.
Program gitAlone(const Program &git, const QString &folder);

/// While the result lives, commands of a project around this folder stand still. They could change the settings of its
/// repository after these were checked.
Task<std::unique_ptr<ChildProcess>> haltCommandsAround(QString folder);

/// Removes what a crash of everything has left behind: scratch folders, and the empty `.git` of these projects. It
/// leaves alone what is in use.
Program tidying(const QStringList &projects);
}
