#include "repositories.h"

#include "checked.h"
#include "process.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <spawn.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>

namespace fs = std::filesystem;

Placeholder::Placeholder(const std::string &path, mode_t mode)
{
    for (;;) {
        mkdir(path.c_str(), mode);
        Descriptor folder(open(path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
        struct stat held, found;
        if (!folder.isOpen() || fstat(folder.number(), &held) != 0)
            return;
        std::error_code unreadable;
        if (mode & mark ? !(held.st_mode & mark) : !fs::is_empty(path, unreadable) || unreadable)
            return;
        // Another sandbox of this project may remove the folder before we hold it.
        if (flock(folder.number(), LOCK_SH) == 0 && lstat(path.c_str(), &found) == 0 && held.st_ino == found.st_ino) {
            m_folder = std::move(folder);
            return;
        }
    }
}

Placeholder::~Placeholder()
{
    // The user may have moved the project.
    std::error_code gone;
    const fs::path path = fs::read_symlink("/proc/self/fd/" + std::to_string(m_folder.number()), gone);
    struct stat status;
    if (m_folder.isOpen() && flock(m_folder.number(), LOCK_EX | LOCK_NB) == 0 && rmdir(path.c_str()) != 0 &&
        fstat(m_folder.number(), &status) == 0 && status.st_mode & mark)
        fchmod(m_folder.number(), status.st_mode & ~mark);
}

static std::string outputOfGit(std::vector<std::string> arguments, char *const *environment)
{
    arguments.insert(
        arguments.begin(), {"git", "-c", "core.fsmonitor=false", "-c", "core.hooksPath=/dev/null",
                               // The program inside could lay the parts of one into the project folder itself.
                               "-c", "safe.bareRepository=explicit"});
    std::vector<char *> words;
    for (std::string &argument : arguments)
        words.push_back(argument.data());
    words.push_back(nullptr);
    int ends[2];
    checked(pipe2(ends, O_CLOEXEC), "pipe");
    const Descriptor output(ends[0]);
    Descriptor input(ends[1]);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, input.number(), STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t process = 0;
    const int error = posix_spawn(&process, "/usr/bin/git", &actions, nullptr, words.data(), environment);
    posix_spawn_file_actions_destroy(&actions);
    input.close();
    if (error != 0)
        return {};

    std::string answer = readToEnd(output);
    waitpid(process, nullptr, 0);
    return answer;
}

std::string git(std::vector<std::string> arguments)
{
    char noSettings[] = "GIT_CONFIG_NOSYSTEM=1";
    // Else git fetches a missing object of a partial clone, through a program that the repository names. Older versions
    // know only the second.
    char noFetching[] = "GIT_NO_LAZY_FETCH=1", noProtocol[] = "GIT_ALLOW_PROTOCOL=none";
    char *environment[] = {noSettings, noFetching, noProtocol, nullptr};
    arguments.insert(arguments.begin(), {"-c", "safe.directory=*"});
    return outputOfGit(std::move(arguments), environment);
}

std::string gitOfUser(std::vector<std::string> arguments)
{
    return outputOfGit(std::move(arguments), environ);
}

// Mostly it is plain to see, and asking takes as long as what git is wanted for.
static bool isPlainRepository(const fs::path &folder)
{
    struct stat status, statusAround;
    std::error_code missing;
    return lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid() &&
           lstat(folder.parent_path().c_str(), &statusAround) == 0 && statusAround.st_uid == geteuid() &&
           fs::exists(folder / "HEAD", missing) && !fs::exists(folder / "commondir", missing);
}

std::optional<Repository> findRepository(const std::string &folder)
{
    std::error_code missing;
    const fs::path files = fs::canonical(folder, missing), plain = files / ".git";
    if (isPlainRepository(plain))
        return Repository{files, plain, plain};
    // Git repeats a word that it doesn't know. The paths can hold line breaks.
    static constexpr std::string_view between = "\n--and\n";
    const std::string text = gitOfUser({"-C", folder, "rev-parse", "--path-format=absolute", "--show-toplevel", "--and",
        "--git-common-dir", "--and", "--git-dir"});
    const std::size_t first = text.find(between), second = text.rfind(between);
    if (first == second || text.find(between, first + between.size()) != second)
        return std::nullopt;
    const std::size_t shared = first + between.size(), own = second + between.size();
    return Repository{
        text.substr(0, first), text.substr(shared, second - shared), text.substr(own, text.size() - own - 1)};
}

static std::string firstLine(std::string text)
{
    return text.substr(0, text.find('\n'));
}

static std::string firstLineOf(const fs::path &file)
{
    std::string line;
    std::ifstream stream(file);
    std::getline(stream, line);
    return line;
}

fs::path namedRepository(const fs::path &entry)
{
    static constexpr std::string_view key = "gitdir: ";
    std::error_code missing;
    const std::string line =
        fs::is_regular_file(fs::symlink_status(entry, missing)) ? firstLineOf(entry) : std::string();
    return line.starts_with(key) ? entry.parent_path() / line.substr(key.size()) : entry;
}

fs::path sharedRepository(const fs::path &repository)
{
    return repository / firstLineOf(repository / "commondir");
}

std::vector<std::string> repositoryElsewhere(const std::string &project)
{
    const fs::path link = fs::path(project) / ".git";
    std::error_code missing;
    const fs::path repository = fs::canonical(namedRepository(link), missing);
    // One that lies in the project is covered there.
    if (missing || repository.string().starts_with(project + '/'))
        return {};
    const bool isOfWorktree = repository.parent_path().filename() == "worktrees";
    const fs::path shown = isOfWorktree ? repository.parent_path().parent_path() : repository;
    // A folder around the project holds more than a repository, and to show it would cover the project itself.
    if (project.starts_with(shown.string() + '/'))
        return {};
    // It must point back. Anybody could have written the file, to have another folder shown to the program inside.
    if (isOfWorktree && firstLineOf(repository / "gitdir") == link)
        return {shown};
    const std::string worktree = firstLine(git({"config", "--file", repository / "config", "core.worktree"}));
    if (!worktree.empty() && fs::canonical(repository / worktree, missing) == project)
        return {repository};
    return {};
}

// Git takes names from an index as they are, and somebody else may have written it.
static bool isPlainlyIn(const fs::path &project, const fs::path &path)
{
    const bool isPlain = path.is_relative() && std::ranges::none_of(path, [](const fs::path &part) {
        return part.empty() || part == "." || part == ".." || part == ".git";
    });
    std::error_code unreadable;
    return isPlain && fs::weakly_canonical(project / path, unreadable) == project / path;
}

static void findMissingSubmodules(
    const fs::path &project, const fs::path &repository, std::vector<std::string> &missing)
{
    static constexpr std::string_view submodule = "160000 ";
    const std::string files = git({"-C", project / repository, "ls-files", "--stage", "-z"});
    // "160000 5716ca59… 0<tab>libraries/zip<null>"
    for (std::size_t begin = 0, end; (end = files.find('\0', begin)) != std::string::npos; begin = end + 1) {
        const std::string_view file(files.data() + begin, end - begin);
        const std::string_view name = file.substr(file.find('\t') + 1);
        const fs::path path = repository / name;
        // In a submodule whose .git is empty, git answers from the outer repository, with the submodule itself as "./".
        if (!file.starts_with(submodule) || !isPlainlyIn(project, path))
            continue;
        // Of a folder that the user can't enter, or whose path is too long, nothing is known.
        std::error_code unknown;
        const fs::file_type entry = fs::symlink_status(project / path / ".git", unknown).type();
        if (entry == fs::file_type::not_found)
            missing.push_back(path);
        else if (entry != fs::file_type::none)
            findMissingSubmodules(project, path, missing);
    }
}

std::vector<std::string> missingSubmodules(const std::string &project)
{
    std::vector<std::string> missing;
    findMissingSubmodules(project, {}, missing);
    return missing;
}

std::forward_list<Placeholder> makeFolders(const std::string &project, const std::vector<std::string> &paths)
{
    std::forward_list<Placeholder> made;
    for (const fs::path path : paths) {
        // Follows no link, which somebody may put there at any moment.
        Descriptor folder(open(project.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
        for (const fs::path &part : path) {
            made.emplace_front(
                "/proc/self/fd/" + std::to_string(folder.number()) + '/' + part.string(), Placeholder::mark | 0777);
            folder = Descriptor(openat(folder.number(), part.c_str(), O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
            if (!folder.isOpen())
                break;
        }
    }
    return made;
}
