#include "names.h"

#include <algorithm>
#include <cctype>

bool isSecret(const std::string &path)
{
    // Python's public list of certificates. Covered, a new environment could be neither used nor removed.
    if (('/' + path).ends_with("/certifi/cacert.pem"))
        return false;
    std::string name = path.substr(path.rfind('/') + 1);
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return char(std::tolower(letter)); });
    return name.starts_with(".env") || name.ends_with(".key") || name.ends_with(".pem");
}

bool isInstructions(std::string_view path)
{
    static constexpr std::string_view names[] = {"AGENTS.md", "CLAUDE.md", "CONTEXT.md", "SKILL.md"};
    return std::ranges::count(names, path.substr(path.rfind('/') + 1)) > 0;
}

bool isRepository(const std::set<std::string> &parts)
{
    return parts.contains("HEAD") &&
           (parts.contains("commondir") || (parts.contains("objects") && parts.contains("refs")));
}

bool isInRepository(const std::string &path)
{
    return ('/' + path + '/').find("/.git/") != std::string::npos;
}

bool isLoadedByTools(std::string_view path)
{
    static constexpr const char *templates[] = {"example", "sample", "template", "dist"};
    return path.substr(path.rfind('/') + 1).starts_with(".env") &&
           std::ranges::none_of(templates, [&](const char *end) { return path.ends_with(end); });
}

bool isTooLargeToWatch(const std::string &path)
{
    const std::string whole = '/' + path + '/';
    return whole.find("/node_modules/") != std::string::npos ||
           (isInRepository(path) && whole.find("/objects/") != std::string::npos);
}
