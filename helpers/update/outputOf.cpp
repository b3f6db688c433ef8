#include "outputOf.h"

#include "PrivateFolder.h"
#include "require.h"

#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <sys/wait.h>
#include <unistd.h>

static bool redirect(int stream, const std::string &path, int flags)
{
    const int file = open(path.c_str(), flags, 0600);
    return file >= 0 && dup2(file, stream) == stream;
}

[[noreturn]] static void become(std::vector<std::string> &command, const PrivateFolder &folder)
{
    std::vector<char *> words;
    for (std::string &word : command)
        words.push_back(word.data());
    words.push_back(nullptr);
    const char *environment[] = {"PATH=/usr/sbin:/usr/bin:/sbin:/bin", "DEBIAN_FRONTEND=noninteractive", nullptr};
    const int writing = O_WRONLY | O_CREAT | O_TRUNC;
    sigset_t none;
    sigemptyset(&none);
    if (setsid() >= 0 && sigprocmask(SIG_SETMASK, &none, nullptr) == 0 && redirect(0, "/dev/null", O_RDONLY) &&
        redirect(1, folder.path("output"), writing) && redirect(2, folder.path("errors"), writing)) {
        closefrom(3);
        execve(words[0], words.data(), const_cast<char **>(environment));
    }
    _exit(1);
}

static std::string contentOf(const std::string &path)
{
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::string outputOf(std::vector<std::string> command, const PrivateFolder &folder, const std::string &otherwise)
{
    const pid_t child = fork();
    if (child == 0)
        become(command, folder);
    int status = 0;
    const bool hasSucceeded = child > 0 && waitpid(child, &status, 0) == child && status == 0;
    require(hasSucceeded, otherwise + '\n' + contentOf(folder.path("errors")));
    return contentOf(folder.path("output"));
}
