#include "outputOf.h"
#include "PrivateFolder.h"
#include "require.h"
#include "SignedRelease.h"

#include <csignal>
#include <filesystem>
#include <iostream>
#include <regex>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

static const std::string ourPackage = "brindlark";
static const std::string installedSettings = "/usr/share/brindlark/updates.json";
static constexpr std::uint64_t mostFeedBytes = 65'536;

/// With the caller's session the system ends whatever still belongs to it. So the system itself runs this program anew.
static void becomeService(const std::string &feed, const std::string &package)
{
    // pkexec hands on none of the caller's variables but a few of its own choice.
    static constexpr char mark[] = "BRINDLARK_UPDATE_SERVICE";
    if (!std::filesystem::exists("/run/systemd/system") || std::getenv(mark))
        return;
    // The service begins in another folder, and systemd would put a variable of its own where a name has a "$".
    const auto word = [](const std::string &path) {
        return std::regex_replace(std::filesystem::absolute(path).string(), std::regex("\\$"), "$$$$");
    };
    // When the computer is shut down, "mixed" tells only this program, which goes on, and not apt.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    execl("/usr/bin/systemd-run", "systemd-run", "--quiet", "--wait", "--pipe", "--collect",
        "--property=KillMode=mixed", (std::string("--setenv=") + mark + "=1").c_str(), "--", program.c_str(),
        word(feed).c_str(), word(package).c_str(), nullptr);
    require(false, "the system can't start a service");
}

// The two files are the caller's and can change at any time. So each is read once, to copy it.
static void update(const std::string &callersFeed, const std::string &callersPackage)
{
    const PrivateFolder folder;
    const std::string feed = folder.copy(callersFeed, "feed.json", mostFeedBytes);
    const SignedRelease release = SignedRelease::read(feed, installedSettings);
    require(release.package == ourPackage, "the feed is that of another package");

    const std::string package = folder.copy(callersPackage, "package.deb", release.size);
    require(release.describes(package), "the package is not the one that was signed");

    const std::string own = outputOf({"/usr/bin/dpkg-deb", "--showformat=${Package} ${Version}", "--show", package},
        folder, "the package can't be read");
    require(own == ourPackage + ' ' + release.version, "the package has another name or version than the feed says");

    const std::string installed = outputOf(
        {"/usr/bin/dpkg-query", "--showformat=${Version}", "--show", ourPackage}, folder, "no version is installed");
    outputOf({"/usr/bin/dpkg", "--compare-versions", "--", release.version, "gt", installed}, folder,
        "the package is not newer than the installed one");

    std::vector<std::string> install{"/usr/bin/apt-get", "install", "-y", "--no-remove"};
    // The system's own updates may hold the lock for a while. A changed configuration file must not become a question.
    for (const char *option :
        {"DPkg::Lock::Timeout=120", "Dpkg::Options::=--force-confdef", "Dpkg::Options::=--force-confold"})
        install.insert(install.end(), {"-o", option});
    install.push_back(package);
    outputOf(install, folder, "apt-get has failed");
}

// An installation that stops half way leaves a broken program, so nothing that the caller has set may end it.
static void outliveCaller()
{
    // An ignored SIGCHLD would hide how a child has ended.
    for (int signal = 1; signal < SIGRTMIN; ++signal)
        std::signal(signal, SIG_DFL);
    for (const auto limit : {RLIMIT_AS, RLIMIT_CPU, RLIMIT_DATA, RLIMIT_FSIZE, RLIMIT_NPROC}) {
        const rlimit none{RLIM_INFINITY, RLIM_INFINITY};
        setrlimit(limit, &none);
    }
    const rlimit usualFiles{1'024, 524'288};
    setrlimit(RLIMIT_NOFILE, &usualFiles);
    // pkexec has the kernel send SIGTERM when the caller ends.
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGHUP, SIGINT, SIGPIPE, SIGTERM})
        sigaddset(&signals, signal);
    sigprocmask(SIG_BLOCK, &signals, nullptr);
}

int main(int count, char **words)
{
    try {
        require(count == 3, "usage: brindlark-update FEED PACKAGE");
        require(geteuid() == 0, "only root can install");
        becomeService(words[1], words[2]);
        outliveCaller();
        // pkexec hands on the caller's, and apt would make the system's files with it.
        umask(022);
        update(words[1], words[2]);
        return 0;
    } catch (const std::exception &problem) {
        std::cerr << "brindlark-update: " << problem.what() << '\n';
        return 1;
    }
}
