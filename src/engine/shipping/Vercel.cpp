/*
 * Publishes a release by running the `vercel` command on a scratch copy of it and reading the
 * address from what it prints. deploy() finds the tool, stages the files, leaves the calls to
 * publishFolder() and removes the copy afterwards. Each call goes through callVercel(), which
 * turns a failed one into a Problem by means of failure(). Scope and name go onto the command line
 * as they are, so they must have passed linkedIn() or validate() before deploy() gets them.
 */
#include "engine/shipping/Vercel.h"

#include "base/inBackground.h"
#include "base/tidyingAfterFailure.h"
#include "base/Timing.h"
#include "platform/openInside.h"
#include "platform/ProgramRun.h"
#include "platform/Sandbox.h"
#include "platform/ScratchFolder.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <QUrl>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

// One character and up to 99 more. The first can't be "-", so the tool can't read a name as an
// option. \z is stricter than $, which also matches before a final line break.
static const QRegularExpression lowerCaseName(uR"(\A[a-z0-9][a-z0-9_-]{0,99}\z)"_s);
static const QRegularExpression projectID(uR"(\Aprj_[A-Za-z0-9]+\z)"_s);
// The prefix is optional, so letters and digits alone fit as well.
static const QRegularExpression scopeID(uR"(\A(?:team_|user_)?[A-Za-z0-9]+\z)"_s);

static const QString firstMustBeProduction = u"Vercel requires Production for the first deployment. Use an existing "
                                             "deployed project for Preview or explicitly request Production."_s;
// Also a signal: publishFolder() compares a Problem's sentence with this one to recognize a
// missing project. It must therefore differ from the other sentences.
static const QString projectNotFound = u"Check the Vercel project and team. Preview requires an existing deployment. "
                                       "New projects require an explicit Production request."_s;
static const QString unknownFailure =
    u"Vercel failed. Check your connection and the project’s build logs before retrying."_s;

VercelProject VercelProject::linkedIn(const QString &folder)
{
    QJsonObject link;
    try {
        // A file that can't be opened, is too large or holds no JSON object leaves the link empty.
        // The empty identifiers then fail the patterns below, so all these cases end in the same
        // sentence.
        const std::unique_ptr<QFile> file = openInside(folder, u".vercel/project.json"_s);
        if (file->size() <= 65'536)
            link = QJsonDocument::fromJson(file->readAll()).object();
    } catch (const NotOpened &) {
    }
    const VercelProject project{link["orgId"_L1].toString(), link["projectId"_L1].toString()};
    // Stricter than validate(): a link must hold a "prj_" identifier, and a plain project name
    // won't do.
    if (!project.scope.contains(scopeID) || !project.name.contains(projectID))
        throw Problem(u"Provide the Vercel team slug and project name or link the project with vercel link."_s);
    return project;
}

void VercelProject::validate() const
{
    if (!(name.contains(lowerCaseName) || name.contains(projectID)) ||
        !(scope.contains(lowerCaseName) || scope.contains(scopeID)))
        throw Problem(u"Enter the Vercel team slug and project name in lowercase."_s);
}

QString Vercel::failure(const QByteArray &output)
{
    // The order decides, because the first reason with a matching sign wins: output with both
    // "vercel login" and "project not found" asks the user to sign in. The signs must be in lower
    // case, as the output is lowered before the search.
    static const QList<std::pair<QByteArrayList, QString>> reasons{
        {{"project expiration is not available"}, u"This Vercel team does not allow automatic project expiration."_s},
        {{"first deployment is assigned to production", "first_deployment_production"}, firstMustBeProduction},
        {{"vercel login", "invalid token", "unauthorized"},
            u"Sign in with vercel login in a terminal, then try again."_s},
        {{"project_not_found", "no project for", "project not found"}, projectNotFound},
        {{"invalid scope", "team not found", "forbidden", "the specified scope does not exist"},
            u"Check your Vercel team slug and access to this project."_s},
        {{"unknown option", "unexpected argument", "unknown or unexpected option"},
            u"Update the Vercel CLI to support these deployment options."_s},
        {{"node: no such file", "'node': no such file"}, u"Install Node.js so the Vercel CLI can start."_s},
    };
    const QByteArray text = output.toLower();
    for (const auto &[signs, sentence] : reasons) {
        if (std::ranges::any_of(signs, [&](const QByteArray &sign) { return text.contains(sign); }))
            return sentence;
    }
    return unknownFailure;
}

static bool isDeploymentAddress(const QString &text)
{
    static const QRegularExpression address(uR"(\Ahttps://[A-Za-z0-9.-]+\.vercel\.app/?\z)"_s);
    return text.contains(address) && QUrl(text).isValid();
}

QString Vercel::deploymentURL(const QByteArray &output)
{
    QStringList candidates;
    if (const QJsonDocument json = QJsonDocument::fromJson(output); json.isObject()) {
        // Prefers the address inside "deployment" and falls back on the one at the top level.
        const QString url = json["deployment"_L1]["url"_L1].toString(json["url"_L1].toString());
        candidates += url.contains("://"_L1) ? url : u"https://%1"_s.arg(url);
    } else {
        // Output that is no JSON object is cut into words, line breaks included, and the first
        // word that is a deployment address counts.
        candidates = QString::fromUtf8(output).simplified().split(u' ');
    }
    const auto found = std::ranges::find_if(candidates, &isDeploymentAddress);
    if (found == candidates.end())
        throw Problem(u"Vercel finished without a preview URL. Check the dashboard before retrying."_s);
    return *found;
}

// Without arguments and folder. It inherits nothing from us.
static Program findVercel()
{
    const QString home = QDir::homePath();
    // The same four folders serve as the tool's PATH, so Node.js must be in one of them, too.
    const QStringList folders{home + "/.local/bin"_L1, u"/usr/local/bin"_s, u"/usr/bin"_s, u"/bin"_s};
    for (const QString &folder : folders) {
        if (const QFileInfo tool(folder + "/vercel"_L1); tool.isFile() && tool.isExecutable()) {
            // NO_COLOR asks for plain text: colour codes stuck to an address would keep
            // isDeploymentAddress() from accepting it.
            return {.path = QFile::encodeName(tool.filePath()),
                .environment = {"HOME=" + QFile::encodeName(home), "PATH=" + QFile::encodeName(folders.join(u':')),
                    "NO_COLOR=1", "CI=1"}};
        }
    }
    throw Problem(u"Install the Vercel CLI and run vercel login, then try again."_s);
}

// Gives what it has printed.
static Task<QByteArray> callVercel(Program tool, QByteArrayList arguments)
{
    // On failure this much from the end of each stream is searched, with the errors first.
    static constexpr qsizetype examinedBytes = 16'384;
    tool.arguments = arguments;
    // It reads from a folder that goes with us, so it must not outlive us.
    const Program ending = Sandbox::open(tool, QFile::decodeName(tool.folder), false);
    ProgramRun run(ending, {.keptEnds = 1024 * 1024});
    // No result within 15 minutes gives the general sentence, because there is no finished output
    // to judge.
    const std::optional<ProgramResult> result = co_await within(15min, run.result());
    if (!result)
        throw Problem(unknownFailure);
    if (!result->end.isSuccess())
        throw Problem(Vercel::failure(result->errors.right(examinedBytes) + result->output.right(examinedBytes)));
    co_return result->output;
}

// The parameters are taken by value, so they live in the coroutine's frame and last through each
// co_await.
static Task<QString> publishFolder(Program tool, VercelProject project, bool isProduction)
{
    const QByteArray name = project.name.toUtf8(), scope = project.scope.toUtf8();
    const QByteArrayList list{"list", name, "--scope", scope, "--format", "json", "--non-interactive"};
    const QByteArrayList add{"project", "add", name, "--scope", scope, "--non-interactive"};
    const QByteArrayList deploy{"deploy", "--yes", "--non-interactive", "--scope", scope, "--project", name, "--target",
        isProduction ? "production" : "preview"};

    // Vercel makes a project's first deployment its Production, whatever was asked for.
    if (!isProduction) {
        const QJsonDocument listing = QJsonDocument::fromJson(co_await callVercel(tool, list));
        const QJsonValue deployments = listing["deployments"_L1];
        // An empty array means that the project has no deployment yet. No array at all means that
        // the listing wasn't understood, so nothing can be said about a first deployment.
        if (deployments.toArray().isEmpty())
            throw Problem(deployments.isArray() ? firstMustBeProduction : unknownFailure);
    }
    // Still empty after the try block only when the project has to be made. The second attempt
    // stands outside because a catch handler may not contain co_await.
    std::optional<QByteArray> output;
    try {
        output = co_await callVercel(tool, deploy);
    } catch (const Problem &problem) {
        // Goes on only for a project that was not found, was asked for as Production and is given
        // by name. A "prj_" identifier can't serve as the name of a new project, so that failure
        // is passed on like the others.
        if (problem.sentence() != projectNotFound || !isProduction || project.name.contains(projectID))
            throw;
    }
    if (!output) {
        co_await callVercel(tool, add);
        output = co_await callVercel(tool, deploy);
    }

    QString result = co_await inBackground(&Vercel::deploymentURL, *output);
    // The listing can't rule out that a Preview ends up as Production, so the answer is checked as
    // well. The result then has a second line after the address. Output that is no JSON adds none.
    if (!isProduction && QJsonDocument::fromJson(*output)["deployment"_L1]["target"_L1] == "production"_L1)
        result += "\nVercel published this deployment as Production."_L1;
    co_return result;
}

// One level below the scratch folder, which leaves room for a `.vercel` folder above the site that
// is ours.
static QString siteIn(const ScratchFolder &staging)
{
    return staging.path() + "/site"_L1;
}

// Everybody can write into the folder above, such as /tmp. The tool looks there, too: it runs a `vercel.js`, and
// publishes the whole folder that has a `.vercel/repo.json`. The first of these two ends its search for settings, the
// second that for the folder.
static void endSearches(const ScratchFolder &staging)
{
    QFile repository(siteIn(staging) + "/.vercel/repo.json"_L1);
    // NewOnly can't collide with a published file, because StaticRelease leaves out names that
    // begin with a dot. flush() brings out a write error while it can still be reported.
    if (!QDir(staging.path()).mkpath(u".vercel"_s) || !QDir(siteIn(staging)).mkpath(u".vercel"_s) ||
        !repository.open(QFile::NewOnly) || repository.write(R"({"remoteName": "origin", "projects": []})") < 0 ||
        !repository.flush())
        throw Problem(repository.errorString());
}

static std::unique_ptr<ScratchFolder> stageRelease(const StaticRelease &release)
{
    auto staging = std::make_unique<ScratchFolder>();
    release.writeTo(siteIn(*staging));
    endSearches(*staging);
    return staging;
}

static void removeFolder(const QString &path)
{
    QDir(path).removeRecursively();
}

Task<QString> Vercel::deploy(StaticRelease release, VercelProject project, bool isProduction)
{
    // Comes first, so that without the tool no files are written.
    Program tool = co_await inBackground(&findVercel);
    const std::unique_ptr<ScratchFolder> staging = co_await inBackground(&stageRelease, release);
    tool.folder = QFile::encodeName(siteIn(*staging));
    // Git also looks for a repository above. Node.js keeps compiled code among the temporary files, and runs it.
    tool.environment += {"GIT_CEILING_DIRECTORIES=" + QFile::encodeName(staging->path()),
        "TMPDIR=" + QFile::encodeName(staging->path())};
    // The destructor would hold up the window for thousands of files.
    const auto removal = [&staging] { return inBackground(&removeFolder, staging->path()); };
    // The copy must stay until publishFolder() has ended, since the tool works in it. One removal
    // is handed over for a failure, and the normal end awaits its own.
    const QString result = co_await tidyingAfterFailure(publishFolder(tool, project, isProduction), removal());
    co_await removal();
    co_return result;
}
