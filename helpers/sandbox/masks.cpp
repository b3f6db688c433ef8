#include "masks.h"

#include "checked.h"
#include "mounts.h"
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

static constexpr std::uint64_t unopenable =
    MOUNT_ATTR_RDONLY | MOUNT_ATTR_NODEV | MOUNT_ATTR_NOEXEC | MOUNT_ATTR_NOSUID;

static bool isSecret(const std::string &path)
{
    // Python's public list of certificates. Covered, a new environment could be neither used nor removed.
    if (('/' + path).ends_with("/certifi/cacert.pem"))
        return false;
    std::string name = path.substr(path.rfind('/') + 1);
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return char(std::tolower(letter)); });
    return name.starts_with(".env") || name.ends_with(".key") || name.ends_with(".pem");
}

// The agent runs the plugins that these hold or name, whatever its configuration says. It looks for them in the
// project's folder and in all folders above.
static constexpr std::string_view agentSettings[] = {".opencode", "opencode.json", "opencode.jsonc"};

// The agent hands the nearest of these to the model whenever it reads a file, wherever a link leads and however large
// it is. The skills it reads at its start.
static bool isInstructions(std::string_view path)
{
    static constexpr std::string_view names[] = {"AGENTS.md", "CLAUDE.md", "CONTEXT.md", "SKILL.md"};
    return std::ranges::count(names, path.substr(path.rfind('/') + 1)) > 0;
}

static constexpr off_t largestInstructions = 1'000'000;

// Git takes a folder for a repository by what lies in it. One can lead to another, whose settings count.
static constexpr std::string_view partsOfRepositories[] = {"HEAD", "commondir", "objects", "refs"};

static bool isRepository(const std::set<std::string> &parts)
{
    return parts.contains("HEAD") &&
           (parts.contains("commondir") || (parts.contains("objects") && parts.contains("refs")));
}

static bool isInRepository(const std::string &path)
{
    return ('/' + path + '/').find("/.git/") != std::string::npos;
}

// Build tools load settings such as .env.local when they find a file of that name, and give up when it can't be read.
static bool isLoadedByTools(std::string_view path)
{
    static constexpr const char *templates[] = {"example", "sample", "template", "dist"};
    return path.substr(path.rfind('/') + 1).starts_with(".env") &&
           std::ranges::none_of(templates, [&](const char *end) { return path.ends_with(end); });
}

// Watching so many folders would use up the system's limit. Git keeps objects also for submodules and for git-lfs.
static bool isTooLargeToWatch(const std::string &path)
{
    const std::string whole = '/' + path + '/';
    return whole.find("/node_modules/") != std::string::npos ||
           (isInRepository(path) && whole.find("/objects/") != std::string::npos);
}

// The kernel follows no more on one path.
static constexpr int mostLinks = 40;

// Below this a path can soon name nothing any more, so somebody inside could keep a secret there for the next start.
static constexpr std::size_t longestPath = 3000;

static void hide(const std::string &path)
{
    int result = mount("hidden", path.c_str(), "tmpfs", MS_RDONLY | MS_NOSUID | MS_NODEV, "mode=755");
    if (result != 0 && errno == ENOTDIR)
        result = mount("/dev/null", path.c_str(), nullptr, MS_BIND, nullptr);
    // It can be gone by now. Where we can't come, the program inside can't either.
    if (result != 0 && errno != ENOENT && errno != EACCES)
        checked(result, path.c_str());
}

static void hideContent(const Descriptor &folder)
{
    if (fchdir(folder.number()) == 0)
        mount("hidden", ".", "tmpfs", MS_RDONLY, nullptr);
}

static void cover(const Descriptor &target, const Descriptor &source, std::uint64_t attributes)
{
    // Somebody inside may have made so many secrets that the next real one would stay open.
    if (!mountOver(target, source, attributes) && errno == ENOSPC)
        checked(-1, "no more covers");
}

// Where covers are made. Inside the sandbox it is a tmpfs.
static constexpr const char *coverSources = "/dev/shm";

// Puts a file over it that can't be opened. Git takes that one for the same, or it could show no changes of the
// project.
static void coverWithUnreadable(const Descriptor &file, const struct stat &status)
{
    std::string name = coverSources + std::string("/XXXXXX");
    const Descriptor source(checked(mkostemp(name.data(), O_CLOEXEC), "cover"));
    const timespec times[] = {status.st_atim, status.st_mtim};
    checked(fchmod(source.number(), 0), "cover");
    checked(ftruncate(source.number(), status.st_size), "cover");
    checked(futimens(source.number(), times), "cover");
    cover(file, source, unopenable);
    // Only a file with a name can be mounted.
    unlink(name.c_str());
}

// An empty folder over a folder, and a dangling link over anything else: no folder can be mounted there.
static void coverWithNothing(const Descriptor &entry, bool isFolder)
{
    std::string folder = coverSources + std::string("/XXXXXX");
    checked(mkdtemp(folder.data()) ? 0 : -1, "cover");
    const std::string source = isFolder ? folder : folder + "/link";
    if (!isFolder)
        checked(symlink("/hidden-by-the-sandbox", source.c_str()), "cover");
    cover(entry, Descriptor(checked(open(source.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC), "cover")), unopenable);
    unlink(source.c_str());
    rmdir(folder.c_str());
}

// They are the machine's own, so root could change their rights for everybody. They can still be read and written.
static void protectDevices()
{
    mount_attr readOnly = {};
    readOnly.attr_set = MOUNT_ATTR_RDONLY;
    for (const std::filesystem::directory_entry &entry : std::filesystem::directory_iterator("/dev")) {
        if (std::filesystem::is_character_file(entry.symlink_status()))
            checked(
                syscall(SYS_mount_setattr, AT_FDCWD, entry.path().c_str(), 0, &readOnly, sizeof readOnly), "device");
    }
}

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
        struct stat status;
        checked(stat(coverSources, &status), "covers");
        m_coverDevice = status.st_dev;
    }

    /// Folders, and files that only root may read.
    void hideAll(const std::vector<std::string> &hidden);
    void coverAll();
    const Descriptor &news() const { return m_news; }
    bool missesNews() const { return m_missesNews; }
    /// Covers what is new.
    void readNews();

private:
    Descriptor open(const std::string &path, int flags) const;
    bool coverFolder(const std::string &path);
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
    /// What tools pass over, because it is no file.
    Descriptor m_device{::open("/dev/null", O_PATH | O_CLOEXEC)};
    /// Tells covers from what they cover.
    dev_t m_coverDevice = 0;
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
        cover(file, m_device, unopenable);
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
        cover(repository, repository, MOUNT_ATTR_RDONLY);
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
            cover(open(held, O_PATH | O_NOFOLLOW), open(held, O_PATH | O_NOFOLLOW), 0);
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

// True when there is a repository in the folder or below it.
bool Masks::coverFolder(const std::string &path)
{
    const Descriptor folder = open(path, O_RDONLY | O_DIRECTORY);
    if (!folder.isOpen()) {
        // Closed to us, but its owner inside could open it later.
        if (errno == EACCES)
            cover(open(path, O_PATH), open(path, O_PATH), MOUNT_ATTR_RDONLY);
        return false;
    }
    if (path.size() > longestPath) {
        hideContent(folder);
        return false;
    }
    if (coverCopies(path))
        return false;
    // Before it is read, so that nothing falls between.
    const std::string place = (m_isRepository ? ".git/" : "") + path;
    if (!isTooLargeToWatch(place))
        m_folders[watch(folder)] = path;

    std::vector<std::string> folders;
    std::set<std::string> parts;
    bool holdsRepository = false;
    const std::unique_ptr<DIR, CloseFolder> entries(fdopendir(dup(folder.number())));
    while (const dirent *entry = entries ? readdir(entries.get()) : nullptr) {
        const std::string name = entry->d_name;
        const std::string inner = path == "." ? name : path + '/' + name;
        if (name == "." || name == "..")
            continue;
        if (std::ranges::count(partsOfRepositories, name) > 0)
            parts.insert(name);
        if (name == ".git") {
            holdsRepository = true;
            // Any folder can be given this name, with the secrets in it.
            coverFolder(inner);
            if (m_isFirst) {
                m_repositories.insert(inner);
                const std::filesystem::path repository = namedRepository(m_path / inner);
                holdLinks(repository, mostLinks);
                holdLinks(sharedRepository(repository), mostLinks);
            }
            coverRepository(inner);
            continue;
        }
        // Some disks don't tell what an entry is.
        if (entry->d_type == DT_DIR || entry->d_type == DT_UNKNOWN)
            folders.push_back(inner);
        if (entry->d_type != DT_DIR && isSecret(inner))
            coverFile(inner);
        if (isInstructions(inner))
            coverInstructions(inner);
        // Git and the agent read files there at their start, and would wait for ever.
        if (entry->d_type == DT_FIFO && isInRepository(place))
            coverWithNothing(open(inner, O_PATH | O_NOFOLLOW), false);
    }
    for (const std::string &inner : folders)
        holdsRepository |= coverFolder(inner);
    if (m_isFirst && std::ranges::find(m_missingSubmodules, path) != m_missingSubmodules.end()) {
        cover(open(path, O_PATH), open(path, O_PATH), MOUNT_ATTR_RDONLY);
        return true;
    }
    // Also one with a name of its own, as beside worktrees.
    if (path != "." && !isInRepository(place) && isRepository(parts)) {
        if (m_isFirst)
            m_repositories.insert(path);
        coverRepository(path);
        return true;
    }
    // A mount point can't be renamed, so nothing else can replace the repository.
    if (m_isFirst && holdsRepository && path != ".")
        cover(open(path, O_PATH), open(path, O_PATH), 0);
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
    const std::vector<std::string> missing = missingSubmodules(options.project());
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
            all.emplace_back(folder, !isProject, isProject ? missing : std::vector<std::string>());
        }
        all.front().hideAll(hidden);
        std::ranges::for_each(all, &Masks::coverAll);
        checked(write(ready.number(), "c", 1), "sandbox");
        keep(all, sandbox);
    });
}
