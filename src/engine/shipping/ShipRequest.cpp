/*
 * Turns a JSON object into a checked request to initialize, connect, commit, push or deploy, or
 * throws a Problem. parse() first decodes the fields by type, then checks the values that the
 * action needs, and last refuses members that don't belong to that action. Decoding turns a
 * missing member into an empty value, so the later checks go back to the JSON object to tell the
 * two apart. The rules for branches and paths stand at the end, and the checks of push and commit
 * use them.
 */
#include "engine/shipping/ShipRequest.h"

#include "base/Characters.h"
#include "base/Problem.h"
#include "engine/git/GitRepository.h"
#include "engine/shipping/Vercel.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr qsizetype mostRequestBytes = 65'536;

const QString ShipRequest::pathRefusal =
    u"Use unique project-relative file paths, not folders: git status -uall lists the files in them. Without paths, "
    "all changes are committed."_s;

static void require(bool holds, const QString &refusal = u"Invalid shipping request."_s)
{
    if (!holds)
        throw Problem(refusal);
}

// Null counts as not given while decoding, but parse() refuses it in the end: {"action": "push",
// "branch": null} gets through checkAction() and fails at the last loop.
static bool isGiven(const QJsonValue &value)
{
    return !value.isUndefined() && !value.isNull();
}

// A missing member comes back as a null or undefined value, which the callers' toString(),
// toBool() and toArray() turn into an empty text, false and an empty list.
static QJsonValue memberOfType(const QJsonObject &object, const QString &key, QJsonValue::Type type)
{
    const QJsonValue value = object[key];
    require(!isGiven(value) || value.type() == type);
    return value;
}

// Compares with the names listed by BOOST_DESCRIBE_ENUM in the header, so a new enumerator must be
// added there, too. The case counts: "push" is found, "Push" is refused, and so is a missing
// value.
template <class Enum>
static Enum enumeratorOf(const QJsonValue &value)
{
    std::optional<Enum> found;
    boost::mp11::mp_for_each<boost::describe::describe_enumerators<Enum>>([&](auto enumerator) {
        if (value == QLatin1StringView(enumerator.name))
            found = enumerator.value;
    });
    require(found.has_value());
    return *found;
}

static ShipRequest decodeRequest(const QJsonObject &object)
{
    const auto text = [&](const QString &key) { return memberOfType(object, key, QJsonValue::String).toString(); };
    ShipRequest request{
        .action = enumeratorOf<ShipRequest::Action>(object["action"_L1]),
        .message = text(u"message"_s),
        .url = text(u"url"_s),
        .remote = text(u"remote"_s),
        .branch = text(u"branch"_s),
        .create = memberOfType(object, u"create"_s, QJsonValue::Bool).toBool(),
        .team = text(u"team"_s),
        .project = text(u"project"_s),
    };
    for (const QJsonValue path : memberOfType(object, u"paths"_s, QJsonValue::Array).toArray()) {
        // Without this check a number in the list would become an empty path.
        require(path.isString());
        request.paths += path.toString();
    }
    if (isGiven(object["target"_L1]))
        request.target = enumeratorOf<ShipRequest::Target>(object["target"_L1]);
    return request;
}

static void checkAction(const ShipRequest &request, const QJsonObject &object)
{
    const auto has = [&](const char *key) { return isGiven(object[QLatin1StringView(key)]); };
    const bool isRemoteValid = !has("remote") || RemoteLocation::isValidName(request.remote);
    switch (request.action) {
    case ShipRequest::Action::initialize:
        return;
    case ShipRequest::Action::connect:
        return require(has("url") && !RemoteLocation(request.url).host.isEmpty() && isRemoteValid,
            u"Use a Git HTTPS or SSH URL without embedded credentials."_s);
    case ShipRequest::Action::commit:
        // A missing "paths" means all changes. An empty array leaves the same empty list, so only
        // has() can tell them apart, and the array is refused rather than taken for everything.
        require(!request.message.trimmed().isEmpty() && !(has("paths") && request.paths.isEmpty()),
            u"Specify a commit message and nonempty selection."_s);
        // removeDuplicates() changes its list, hence the copy. It gives the number of entries
        // removed: 1 for "a", "a", which is refused.
        return require(QStringList(request.paths).removeDuplicates() == 0 &&
                           std::ranges::all_of(request.paths, &ShipRequest::validPath),
            ShipRequest::pathRefusal);
    case ShipRequest::Action::push:
        // A given branch must have a valid name. Without one, "create" must be false, because
        // there is no name for the branch to make.
        return require((has("branch") ? ShipRequest::validBranch(request.branch) : !request.create) && isRemoteValid,
            u"Specify a valid destination branch and remote name."_s);
    case ShipRequest::Action::deploy:
        // Team and project come together or not at all; with neither, the request names no
        // destination of its own.
        require(request.target && has("team") == has("project"),
            u"Specify preview or production and provide both team and project if unlinked."_s);
        if (has("team"))
            VercelProject{request.team, request.project}.validate();
    }
}

static QStringList keysOf(ShipRequest::Action action)
{
    switch (action) {
    case ShipRequest::Action::initialize:
        break;
    case ShipRequest::Action::connect:
        return {u"remote"_s, u"url"_s};
    case ShipRequest::Action::commit:
        return {u"message"_s, u"paths"_s};
    case ShipRequest::Action::push:
        return {u"remote"_s, u"branch"_s, u"create"_s};
    case ShipRequest::Action::deploy:
        return {u"target"_s, u"team"_s, u"project"_s};
    }
    return {};
}

ShipRequest ShipRequest::parse(const QByteArray &json)
{
    require(json.size() <= mostRequestBytes);
    const QJsonObject object = QJsonDocument::fromJson(json).object();
    const ShipRequest request = decodeRequest(object);
    checkAction(request, object);

    // The card must show all that a request says, as it is.
    const QStringList allowed = keysOf(request.action) << u"action"_s;
    // A member of the right type is still refused when the action has no use for it, such as
    // "branch" in a commit. toString() is empty for an array, so hidden characters in the paths
    // are not found here but by validPath() in checkAction().
    for (auto member = object.begin(); member != object.end(); ++member) {
        require(allowed.contains(member.key()) && !member->isNull() && !Characters::hasHidden(member->toString()),
            u"Unexpected parameters or control characters."_s);
    }
    return request;
}

bool ShipRequest::validBranch(const QString &name)
{
    // Refuses a leading "-", which a command line would take for an option, a leading "refs/",
    // "..", "@{", a dot at the end and the listed characters anywhere.
    static const QRegularExpression refused(uR"(\A(-|refs/)|\.\.|@\{|\.\z|[ ~^:?*[\\])"_s);
    const auto isRefusedPiece = [](const QString &piece) {
        // The pieces lie between the slashes. An empty piece covers the empty name as well as
        // "/a", "a/" and "a//b"; "a/.b" fails by its dot.
        return piece.isEmpty() || piece.startsWith(u'.') || piece.endsWith(".lock"_L1);
    };
    return !name.contains(refused) && !Characters::hasHidden(name) &&
           std::ranges::none_of(name.split(u'/'), isRefusedPiece);
}

bool ShipRequest::validPath(const QString &path)
{
    // The replacement character appears where a file name could not be decoded. Such a text no
    // longer leads back to the bytes of the name on disk.
    return GitRepository::isValidPath(path.toUtf8()) && !path.contains(QChar::ReplacementCharacter) &&
           !Characters::hasHidden(path);
}
