#include "Options.h"

#include <filesystem>
#include <stdexcept>

std::string resolvedFolder(const std::string &path)
{
    const std::filesystem::path resolved = std::filesystem::canonical(path);
    if (!std::filesystem::is_directory(resolved) || resolved == "/")
        throw std::invalid_argument(path + " can't be used as a folder");
    return resolved;
}

static void readOption(Options &options, const std::string &name, char **&word)
{
    if (name == "--lifeline") {
        options.hasLifeline = true;
        return;
    }
    if (name == "--remove-scratch") {
        options.removesScratch = true;
        return;
    }
    const char *value = *word;
    if (!value)
        throw std::invalid_argument("a value is missing after " + name);
    ++word;
    if (name == "--project")
        options.projects.push_back(value);
    else if (name == "--scratch")
        options.scratch = resolvedFolder(value);
    else if (name == "--scratch-in")
        options.scratchIn = resolvedFolder(value);
    else if (name == "--read-only")
        options.readOnly.push_back(std::filesystem::absolute(value).lexically_normal());
    else if (name == "--commands")
        options.commands = resolvedFolder(value);
    else if (name == "--shown")
        options.shown.push_back(resolvedFolder(value));
    else if (name == "--view")
        options.view = value;
    else if (name == "--writable")
        options.writable.push_back(value);
    else if (name == "--outside")
        options.outside = std::stoi(value);
    else
        throw std::invalid_argument("unknown option " + name);
}

Options readOptions(int count, char **words)
{
    Options options;
    char **word = words + 1;
    if (*word)
        options.command = *word++;
    while (*word) {
        const std::string name = *word++;
        if (name == "--")
            break;
        readOption(options, name, word);
    }
    options.program.assign(word, words + count + 1);

    const bool isWalled = options.command == "walled" || options.command == "inside";
    if (isWalled && (options.projects.size() != 1 || options.scratch.empty()))
        throw std::invalid_argument("walls need a --project and a --scratch");
    const bool isGit = options.command == "git" || options.command == "confined";
    if ((isGit || options.command == "reach") && options.projects.size() != 1)
        throw std::invalid_argument("git needs a --project");
    if ((isWalled || isGit || options.command == "open") && options.program.size() < 2)
        throw std::invalid_argument("no program given");
    return options;
}
