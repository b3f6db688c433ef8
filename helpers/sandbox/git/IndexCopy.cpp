#include "IndexCopy.h"

#include "checked.h"

#include <fcntl.h>
#include <filesystem>
#include <sys/sendfile.h>
#include <sys/stat.h>

static constexpr const char *lockName = "index.lock";
/// That of ten million files. A larger one would only fill the disk.
static constexpr off_t mostBytes = 1'000'000'000;

// Not open for a link or a pipe: what the copy leads to, others have chosen.
static Descriptor openIndex(int folder, struct stat &status)
{
    Descriptor index(openat(folder, "index", O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
    if (index.isOpen() && (fstat(index.number(), &status) != 0 || !S_ISREG(status.st_mode))) {
        errno = EINVAL;
        return Descriptor();
    }
    return index;
}

static void copy(const Descriptor &from, const Descriptor &to)
{
    while (checked(sendfile(to.number(), from.number(), nullptr, 1 << 30), "index") > 0)
        ;
}

// Git takes a file for unchanged when it is older than the index. So a copy may never be younger than what it holds.
static void setTime(const Descriptor &file, timespec time)
{
    const timespec times[] = {time, time};
    checked(futimens(file.number(), times), "index");
}

IndexCopy::Lock::Lock(const Descriptor &repository, Use use)
    : folder(fcntl(repository.number(), F_DUPFD_CLOEXEC, 0))
    , file(use == Use::change ? openat(folder.number(), lockName, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666)
                              : openat(folder.number(), ".", O_WRONLY | O_TMPFILE | O_CLOEXEC, 0666))
    , isHeld(use == Use::change && file.isOpen())
{
}

IndexCopy::Lock::~Lock()
{
    if (isHeld)
        unlinkat(folder.number(), lockName, 0);
}

IndexCopy::IndexCopy(const Descriptor &repository, Use use) : m_lock(repository, use)
{
    struct stat status = {};
    if (!m_lock.file.isOpen() || fstat(m_lock.file.number(), &status) != 0)
        return;
    m_begin = status.st_mtim;
    const Descriptor index = openIndex(m_lock.folder.number(), status);
    if (index.isOpen() ? status.st_size > mostBytes : errno != ENOENT)
        return;

    m_folder = std::filesystem::temp_directory_path() / "morvik-XXXXXX";
    if (!mkdtemp(m_folder.data()))
        return;
    auto scratch = std::make_unique<Scratch>(m_folder, true);
    if (index.isOpen()) {
        const std::string path = m_folder + "/index";
        const Descriptor file(checked(open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600), "index"));
        copy(index, file);
        setTime(file, status.st_mtim);
        m_copied = status;
    }
    m_scratch = std::move(scratch);
}

static bool isSameTime(const struct stat &one, const struct stat &other)
{
    return one.st_mtim.tv_sec == other.st_mtim.tv_sec && one.st_mtim.tv_nsec == other.st_mtim.tv_nsec;
}

bool IndexCopy::isUnchanged() const
{
    struct stat now = {};
    return fstatat(m_lock.folder.number(), "index", &now, AT_SYMLINK_NOFOLLOW) == 0 && now.st_ino == m_copied.st_ino &&
           isSameTime(now, m_copied);
}

bool IndexCopy::takeLock()
{
    // A rebase changes the index again and again, and would fail at the lock.
    if (!isUnchanged())
        return false;
    const std::string unnamed = "/proc/self/fd/" + std::to_string(m_lock.file.number());
    m_lock.isHeld = linkat(AT_FDCWD, unnamed.c_str(), m_lock.folder.number(), lockName, AT_SYMLINK_FOLLOW) == 0;
    return m_lock.isHeld && isUnchanged();
}

void IndexCopy::bringBack()
{
    const Descriptor folder(checked(open(m_folder.c_str(), O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC), "index"));
    struct stat status = {};
    const Descriptor index = openIndex(folder.number(), status);
    if (!index.isOpen() && errno == ENOENT)
        return;
    checked(index.number(), "index");
    if (isSameTime(status, m_copied))
        return;
    copy(index, m_lock.file);
    // A change with all objects that it names, so that a power cut leaves none empty. Git itself would wait for each.
    checked(m_lock.isHeld ? syncfs(m_lock.file.number()) : fdatasync(m_lock.file.number()), "index");
    // Git gives the rights that `core.sharedRepository` asks for.
    checked(fchmod(m_lock.file.number(), status.st_mode & 0666), "index");
    setTime(m_lock.file, m_begin);
    if (!m_lock.isHeld && !takeLock())
        return;
    checked(renameat(m_lock.folder.number(), lockName, m_lock.folder.number(), "index"), "index");
    m_lock.isHeld = false;
}
