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
/// It begins in that folder, which its arguments need not name.
Program walledGit(const Program &git, const QString &folder);

/// Git without walls. It follows no link of the project: a command of a walled() program could put one in a folder's
/// place at the right moment, and lead git out of the project.
Program confinedGit(const Program &git, const QString &folder);

/// The name of a project in which commands of a walled() program can run that could write in this folder's repository,
/// or in the folder when it has none. Mostly there is no such project, and the name is empty.
Task<QString> projectThatReaches(QString folder);

/// Removes what a crash of everything has left behind: scratch folders, and the empty `.git` of these projects. It
/// leaves alone what is in use.
Program tidying(const QStringList &projects);
}
