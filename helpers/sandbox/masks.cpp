#include "masks.h"

#include "checked.h"
#include "covers.h"
#include "mounts.h"
#include "names.h"
#include "process.h"
#include "repositories.h"

#include <algorithm>
#include <cctype>
#include <climits>
#include <csignal>
#include <dirent.h>
#include <fcntl.h>
#include <filesystem>
#include <linux/nsfs.h>
#include <linux/openat2.h>
#include <map>
#include <memory>
#include <poll.h>
#include <sched.h>
#include <set>
#include <stdexcept>
#include <sys/inotify.h>
#include <sys/ioctl.h>
#include <sys/mount.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/syscall.h>

// The kernel follows no more on one path.
static constexpr int mostLinks = 40;

static constexpr off_t largestInstructions = 1'000'000;

// Below this a path can soon name nothing any more, so somebody inside could keep a secret there for the next start.
static constexpr std::size_t longestPath = 3000;

namespace {
struct CloseFolder
{
    void operator()(DIR *folder) const { closedir(folder); }
};

/// Those of the project, or of its repository where that lies elsewhere.
class Masks
{
public:
    Masks(const std::string &folder, bool isRepository, std::vector<std::string> missingSubmodules)
        : m_project(checked(::open(folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC), "project"))
        , m_path(folder)
        , m_isRepository(isRepository)
        , m_missingSubmodules(std::move(missingSubmodules))
    {
    }

    /// Folders, and files that only root may read.
    void hideAll(const std::vector<std::string> &hidden);
    void coverAll();
    const Descriptor &news() const { return m_news; }
    bool missesNews() const { return m_missesNews; }
    /// Covers what is new.
    void readNews();

private:
    struct Content
    {
        /// What tells that the folder is or holds a repository.
        std::set<std::string> parts;
        /// They are still to be covered.
        std::vector<std::string> folders;
    };

    Descriptor open(const std::string &path, int flags) const;
    std::string place(const std::string &path) const { return (m_isRepository ? ".git/" : "") + path; }
    bool coverFolder(const std::string &path);
    Content coverEntries(const Descriptor &folder, const std::string &path);
    void coverGit(const std::string &path);
    bool coverCopies(const std::filesystem::path &folder);
    void coverFile(const std::string &path);
    void coverInstructions(const std::string &path);
    void coverRepository(const std::string &path);
    void holdLinks(const std::filesystem::path &path, int most);
    void coverAgentSettings();
    bool coverAgentSetting(const std::filesystem::path &path);
    int watch(const Descriptor &folder);

    Descriptor m_project;
    std::filesystem::path m_path;
    bool m_isRepository;
    std::vector<std::string> m_missingSubmodules;
    Descriptor m_news{inotify_init1(IN_NONBLOCK | IN_CLOEXEC)};
    const dev_t m_coverDevice = deviceOfCovers();
    /// The watched folders, by the number that news of them carry. Paths are relative to the project.
    std::map<int, std::string> m_folders;
    /// Those of the system with files that only root may read. To exchange one takes its cover away, as passwd does.
    std::map<int, std::filesystem::path> m_systemFolders;
    /// The watches of the project's own folder and of those above it.
    std::set<int> m_settingsFolders;
    /// Those that were there at the start. One that the program inside has made is its own.
    std::set<std::string> m_repositories;
    bool m_isFirst = true;
    bool m_missesNews = false;
};
}

// The program inside may exchange a folder for a link at any time, so none is followed.
Descriptor Masks::open(const std::string &path, int flags) const
{
    open_how how = {};
    how.flags = std::uint64_t(flags) | O_CLOEXEC;
    how.resolve = RESOLVE_BENEATH | RESOLVE_NO_SYMLINKS | RESOLVE_NO_MAGICLINKS;
    return Descriptor(int(syscall(SYS_openat2, m_project.number(), path.c_str(), &how, sizeof how)));
}

// The number of the watch, or -1.
int Masks::watch(const Descriptor &folder)
{
    // A file can be made empty, and be too large when it is closed.
    static constexpr std::uint32_t news = IN_CREATE | IN_MOVED_TO | IN_CLOSE_WRITE | IN_ONLYDIR;
    // The call wants a path, and this process has no other use for its working folder.
    const int number = fchdir(folder.number()) == 0 ? inotify_add_watch(m_news.number(), ".", news) : -1;
    if (number < 0)
        m_missesNews = true; // The system's limit is reached.
    return number;
}

void Masks::coverFile(const std::string &path)
{
    const Descriptor file = open(path, O_PATH | O_NOFOLLOW);
    struct stat status;
    // A link leads to a file that has its own name. A password manager may answer through a named pipe.
    if (!file.isOpen() || fstat(file.number(), &status) != 0 || status.st_dev == m_coverDevice ||
        !(S_ISREG(status.st_mode) || S_ISFIFO(status.st_mode)))
        return;
    if (isLoadedByTools(path))
        coverWithComment(file, status);
    else
        coverWithUnreadable(file, status);
}

void Masks::coverInstructions(const std::string &path)
{
    const Descriptor entry = open(path, O_PATH | O_NOFOLLOW);
    struct stat status, content;
    if (!entry.isOpen() || fstat(entry.number(), &status) != 0 || S_ISDIR(status.st_mode) ||
        status.st_dev == m_coverDevice)
        return;
    open_how how = {};
    how.flags = O_PATH | O_CLOEXEC;
    how.resolve = RESOLVE_BENEATH | RESOLVE_NO_MAGICLINKS;
    const Descriptor target(int(syscall(SYS_openat2, m_project.number(), path.c_str(), &how, sizeof how)));
    if (!target.isOpen() && errno == ENOENT)
        return;
    if (!target.isOpen() || fstat(target.number(), &content) != 0 || !S_ISREG(content.st_mode) ||
        content.st_size > largestInstructions)
        coverWithNothing(entry, false);
}

void Masks::coverRepository(const std::string &path)
{
    if (!m_repositories.contains(path))
        return;
    const Descriptor repository = open(path, O_PATH | O_NOFOLLOW);
    struct statvfs status;
    if (repository.isOpen() && fstatvfs(repository.number(), &status) == 0 && !(status.f_flag & ST_RDONLY))
        makeReadOnly(repository);
}

// Whoever exchanges a link on the way to a repository, or a folder above that link, exchanges the repository. A mount
// point can't be renamed.
void Masks::holdLinks(const std::filesystem::path &path, int most)
{
    std::filesystem::path way;
    for (auto part = path.begin(); part != path.end(); ++part) {
        way = (way / *part).lexically_normal();
        const std::filesystem::path inside = way.lexically_relative(m_path);
        char target[PATH_MAX];
        const ssize_t size = readlinkat(open(inside, O_PATH | O_NOFOLLOW).number(), "", target, sizeof target);
        if (size <= 0)
            continue;
        for (std::filesystem::path held = inside; !held.empty(); held = held.parent_path())
            keepInPlace(open(held, O_PATH | O_NOFOLLOW));
        std::filesystem::path next = way.parent_path() / std::string(target, std::size_t(size));
        while (++part != path.end())
            next /= *part;
        if (most > 1)
            holdLinks(next, most - 1);
        return;
    }
}

// False when there is nothing to cover. A link is covered itself: what it leads to is an ordinary part of the project.
bool Masks::coverAgentSetting(const std::filesystem::path &path)
{
    const Descriptor entry(::open(path.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
    struct stat status;
    if (!entry.isOpen() || fstat(entry.number(), &status) != 0 || status.st_dev == m_coverDevice)
        return false;
    coverWithNothing(entry, S_ISDIR(status.st_mode));
    return true;
}

void Masks::coverAgentSettings()
{
    for (std::filesystem::path folder = m_path;; folder = folder.parent_path()) {
        m_settingsFolders.insert(watch(Descriptor(::open(folder.c_str(), O_PATH | O_CLOEXEC))));
        for (const std::string_view name : agentSettings) {
            // The agent must not start while one is still open to it.
            if (coverAgentSetting(folder / name) && m_isFirst && coverAgentSetting(folder / name))
                throw std::runtime_error((folder / name).string() + " can't be covered");
        }
        if (folder == "/")
            return;
    }
}

// Git-lfs keeps a copy of each file that git has shown it. Git follows links when it looks or commits, so a command
// could have led it to any file of the user.
bool Masks::coverCopies(const std::filesystem::path &folder)
{
    if (folder.filename() != "lfs" || !open(folder.parent_path() / "HEAD", O_PATH).isOpen() ||
        !open(folder.parent_path() / "objects", O_PATH).isOpen())
        return false;
    const Descriptor copies = open(folder, O_PATH);
    struct stat status;
    if (fstat(copies.number(), &status) == 0 && status.st_dev != m_coverDevice)
        coverWithNothing(copies, true);
    return true;
}

// Any folder can be called ".git", with secrets in it.
void Masks::coverGit(const std::string &path)
{
    coverFolder(path);
    if (m_isFirst) {
        m_repositories.insert(path);
        const std::filesystem::path repository = namedRepository(m_path / path);
        holdLinks(repository, mostLinks);
        holdLinks(sharedRepository(repository), mostLinks);
    }
    coverRepository(path);
}

Masks::Content Masks::coverEntries(const Descriptor &folder, const std::string &path)
{
    Content content;
    const std::unique_ptr<DIR, CloseFolder> entries(fdopendir(dup(folder.number())));
    while (const dirent *entry = entries ? readdir(entries.get()) : nullptr) {
        const std::string name = entry->d_name;
        const std::string inner = path == "." ? name : path + '/' + name;
        if (name == "." || name == "..")
            continue;
        if (std::ranges::count(partsOfRepositories, name) > 0)
            content.parts.insert(name);
        if (name == ".git") {
            coverGit(inner);
            continue;
        }
        // Some disks don't tell what an entry is.
        if (entry->d_type == DT_DIR || entry->d_type == DT_UNKNOWN)
            content.folders.push_back(inner);
        if (entry->d_type != DT_DIR && isSecret(inner))
            coverFile(inner);
        if (isInstructions(inner))
            coverInstructions(inner);
        // Git and the agent read files there at their start, and would wait for ever.
        if (entry->d_type == DT_FIFO && isInRepository(place(path)))
            coverWithNothing(open(inner, O_PATH | O_NOFOLLOW), false);
    }
    return content;
}

// True when there is a repository in the folder or below it.
bool Masks::coverFolder(const std::string &path)
{
    const Descriptor folder = open(path, O_RDONLY | O_DIRECTORY);
    // Closed to us, but its owner inside could open it later.
    if (!folder.isOpen() && errno == EACCES)
        makeReadOnly(open(path, O_PATH));
    if (folder.isOpen() && path.size() > longestPath)
        hideContent(folder);
    if (!folder.isOpen() || path.size() > longestPath || coverCopies(path))
        return false;
    // Before it is read, so that nothing falls between.
    if (!isTooLargeToWatch(place(path)))
        m_folders[watch(folder)] = path;

    const Content content = coverEntries(folder, path);
    bool holdsRepository = content.parts.contains(".git");
    for (const std::string &inner : content.folders)
        holdsRepository |= coverFolder(inner);
    if (m_isFirst && std::ranges::find(m_missingSubmodules, path) != m_missingSubmodules.end()) {
        makeReadOnly(open(path, O_PATH));
        return true;
    }
    // Also one with a name of its own, as beside worktrees.
    if (path != "." && !isInRepository(place(path)) && isRepository(content.parts)) {
        if (m_isFirst)
            m_repositories.insert(path);
        coverRepository(path);
        return true;
    }
    // Nothing else can take the place of the repository then.
    if (m_isFirst && holdsRepository && path != ".")
        keepInPlace(open(path, O_PATH));
    return holdsRepository;
}

void Masks::hideAll(const std::vector<std::string> &hidden)
{
    std::set<std::filesystem::path> folders;
    // No look at the others, which may not answer.
    for (const std::string &path : hidden)
        if (path.starts_with("/etc/") && isForRootAlone(path))
            folders.insert(std::filesystem::path(path).parent_path());
    for (const std::filesystem::path &folder : folders)
        m_systemFolders[watch(Descriptor(::open(folder.c_str(), O_PATH | O_CLOEXEC)))] = folder;
    std::ranges::for_each(hidden, hide);
}

void Masks::coverAll()
{
    coverFolder(".");
    if (!m_isRepository)
        coverAgentSettings();
    m_isFirst = false;
}

void Masks::readNews()
{
    alignas(inotify_event) char bytes[64 * 1024];
    const ssize_t count = read(m_news.number(), bytes, sizeof bytes);
    for (ssize_t at = 0; at < count;) {
        const auto &news = reinterpret_cast<const inotify_event &>(bytes[at]);
        at += ssize_t(sizeof news + news.len);
        if (news.mask & IN_Q_OVERFLOW)
            coverAll();
        if (news.mask & IN_IGNORED)
            m_folders.erase(news.wd);
        const std::string name = news.len > 0 ? news.name : "";
        if (m_settingsFolders.contains(news.wd) && std::ranges::count(agentSettings, name) > 0)
            coverAgentSettings();
        if (const auto system = m_systemFolders.find(news.wd); system != m_systemFolders.end())
            if (const std::string path = system->second / name; isForRootAlone(path))
                hide(path);
        const auto folder = m_folders.find(news.wd);
        if (folder == m_folders.end() || name.empty())
            continue;
        const std::string path = folder->second == "." ? name : folder->second + '/' + name;
        if (news.mask & IN_ISDIR && path != ".git")
            coverFolder(path);
        else if (isSecret(path))
            coverFile(path);
        else if (isInstructions(path))
            coverInstructions(path);
        coverRepository(path);
    }
}

// Until the process of this descriptor has ended.
static void keep(std::vector<Masks> &all, const Descriptor &sandbox)
{
    std::vector<pollfd> polled = {{sandbox.number(), POLLIN, 0}};
    for (const Masks &masks : all)
        polled.push_back({masks.news().number(), POLLIN, 0});
    for (;;) {
        const bool missesNews = std::ranges::any_of(all, &Masks::missesNews);
        const int count = poll(polled.data(), polled.size(), missesNews ? 5000 : -1);
        if (polled[0].revents)
            return;
        for (std::size_t i = 0; i < all.size(); ++i) {
            if (polled[i + 1].revents)
                all[i].readNews();
            else if (count == 0)
                all[i].coverAll();
        }
    }
}

// The namespace of mounts belongs to one of users, and only there we may mount.
static void enterSandbox(pid_t inside)
{
    const std::string path = "/proc/" + std::to_string(inside) + "/ns/mnt";
    const Descriptor mounts(checked(open(path.c_str(), O_RDONLY | O_CLOEXEC), "sandbox"));
    const Descriptor users(checked(ioctl(mounts.number(), NS_GET_USERNS), "sandbox"));
    checked(setns(users.number(), CLONE_NEWUSER), "sandbox");
    checked(setns(mounts.number(), CLONE_NEWNS), "sandbox");
}

pid_t startMasks(const Options &options, const std::vector<std::string> &hidden, pid_t inside, const Descriptor &ready)
{
    return startProcess([&] {
        const Descriptor sandbox(checked(syscall(SYS_pidfd_open, inside, 0), "sandbox"));
        enterSandbox(inside);
        // Once more, because a change of rights makes the kernel forget it.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        protectDevices();
        for (const auto &[folder, number] : options.folders)
            if (struct stat status;
                stat(folder.c_str(), &status) != 0 || std::pair(status.st_dev, status.st_ino) != number)
                throw std::runtime_error(folder + " has been replaced");
        std::vector<Masks> all;
        for (const auto &[folder, number] : options.folders) {
            const bool isProject = folder == options.project();
            all.emplace_back(folder, !isProject, isProject ? options.missingSubmodules : std::vector<std::string>());
        }
        all.front().hideAll(hidden);
        std::ranges::for_each(all, &Masks::coverAll);
        checked(write(ready.number(), "c", 1), "sandbox");
        keep(all, sandbox);
    });
}
