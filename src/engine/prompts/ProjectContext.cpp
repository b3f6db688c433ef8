#include "engine/prompts/ProjectContext.h"

#include "base/Problem.h"
#include "engine/site/Site.h"
#include "platform/openInside.h"

#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>

using namespace Qt::StringLiterals;

static const QString package = u"package.json"_s;
static constexpr qint64 mostPackageBytes = 128'000;

// The frameworks that a project depends on.
static QStringList frameworks(const QString &folder)
{
    QJsonObject content;
    try {
        if (Site::valid(QDir(folder).filePath(package), folder))
            content = QJsonDocument::fromJson(openInside(folder, package)->read(mostPackageBytes)).object();
    } catch (const Problem &) {
        return {};
    }
    const QStringList used = content[u"dependencies"].toObject().keys() + content[u"devDependencies"].toObject().keys();
    QStringList names{u"react"_s, u"react-native"_s, u"expo"_s, u"next"_s, u"vue"_s, u"svelte"_s, u"vite"_s, u"astro"_s,
        u"@angular/core"_s};
    names.removeIf([&](const QString &name) { return !used.contains(name); });
    return names;
}

QString ProjectContext::stack(const QString &folder)
{
    const QDir directory(folder);
    if (!directory.exists() || !directory.isReadable())
        return u"Unknown"_s;
    QStringList names = directory.entryList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot);
    const auto hasEnding = [&](const QString &ending) {
        return std::ranges::any_of(names, [&](const QString &name) { return name.endsWith(ending); });
    };

    QStringList found{u"Package.swift"_s, u"Cargo.toml"_s, u"go.mod"_s, u"pyproject.toml"_s, u"requirements.txt"_s,
        u"build.gradle.kts"_s, u"build.gradle"_s, u"pubspec.yaml"_s, package, u"index.html"_s};
    found.removeIf([&](const QString &name) { return !names.contains(name); });
    if (hasEnding(u".xcodeproj"_s) || hasEnding(u".xcworkspace"_s))
        found.append(u"Xcode"_s);
    if (hasEnding(u".swift"_s))
        found.append(u"Swift"_s);
    found += frameworks(folder);
    if (!found.isEmpty())
        return found.join(u", "_s);

    // These alone are no work yet.
    names.removeIf(
        [](const QString &name) { return name == u".git" || name == u".DS_Store" || name == u".gitignore"; });
    return names.isEmpty() ? u"Empty folder"_s : u"Unknown stack"_s;
}

QString ProjectContext::guidance(const QString &folder, bool fullAccess)
{
    const QString sandboxed =
        u"You can create, edit, rename and delete files inside this project. The sandbox restricts "
        "writes outside the project, Git metadata changes and outbound network access."_s;
    return u"Project context for coding tasks. Initial root signals: "_s + stack(folder) + u".\n"_s +
           (fullAccess ? u"Full access enabled for this chat."_s : sandboxed) + u" Never read credentials."_s;
}
