#pragma once

#include "platform/ProgramRun.h"

/// The arguments of git, as bytes: a file's name need not be UTF-8.
using GitArguments = QByteArrayList;

/// Joins literals, QStrings, QByteArrays and other lists. Unlike a list in braces it may stand inside `co_await`.
template <class... Parts>
GitArguments gitArguments(const Parts &...parts)
{
    GitArguments arguments;
    const auto append = [&arguments]<class Part>(const Part &part) {
        if constexpr (std::is_same_v<Part, QString>)
            arguments.append(part.toUtf8());
        else
            arguments.append(part);
    };
    (append(parts), ...);
    return arguments;
}

/// One run of the system's git in a folder. It starts with the constructor, like a ProgramRun.
///
/// Git never prompts, speaks English, sees none of our own `GIT_*` variables and takes paths literally, unless it runs
/// hooks. Its settings name programs, and somebody else may have written them: read helpers/sandbox/git/README.md
/// before you add a command.
class GitCommand
{
public:
    /// Where git looks for the repository.
    enum class Search { folderOnly, parentsToo };
    /// Which programs of the repository may run.
    enum class Programs {
        /// For what looks at files or stages them. Git and the filters run behind walls, where they change no settings.
        filters,
        /// For what touches no file of the project: references, settings and remotes.
        none,
        /// Hooks, filters and signing, where the user expects them: commit and push.
        all,
        /// For what writes the project's files: switch, pull and clone. Git follows no link there, so its hooks, which
        /// may need some, run afterwards.
        allButHooks
    };

    /// With another index than the repository's own, if one is named.
    GitCommand(const QString &folder, const GitArguments &arguments, Programs programs = Programs::filters,
        RunOptions options = {}, const QString &index = {}, Search search = Search::folderOnly);

    /// What git has printed. Throws git's own error, redacted(), when its exit status is higher than the given one.
    Task<QByteArray> output(int highestStatus = 0);
    /// After output(): whether a limit of the RunOptions has ended git, which is no failure.
    bool wasCut() const { return m_wasCut; }

    /// An error of git for the user to read: without passwords and tokens. Of more than 1,500 characters both ends.
    static QString redacted(const QByteArray &errors);

private:
    const bool m_isChanging;
    ProgramRun m_run;
    bool m_wasCut = false;
};

/// Of a patch only the part of its first file. Where a folder has replaced a file, git takes the file's path for both.
QByteArray patchOfFirstFile(const QByteArray &patch);

/// The pieces of git's output between the separators, without the empty ones.
QByteArrayList splitOutput(const QByteArray &output, char separator);
