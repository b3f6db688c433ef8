/*
 * Recognizes a few fixed phrases that make up a whole chat message and turns them into a
 * ShipRequest. A phrase first becomes the JSON of a request and then goes through parse(), so it
 * meets the same checks as a request that arrives as JSON. Any other message gives nothing.
 */
#include "engine/shipping/ShipRequest.h"

#include "base/Problem.h"
#include "engine/git/RemoteLocation.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

static QRegularExpression wholeMessage(const QString &pattern)
{
    // Anchors the alternatives as a group, so "git init" matches but "git init now" doesn't.
    return QRegularExpression(QRegularExpression::anchoredPattern(pattern));
}

static QJsonObject pushTo(const QString &branchWord, QString branch)
{
    // The full stop of the sentence has landed in the name.
    if (branch.endsWith(u'.'))
        branch.chop(1);
    static const QStringList services{u"github"_s, u"gitlab"_s, u"bitbucket"_s};
    // "Push to GitHub" names a service and not a branch, so it is no phrase. "Push to branch
    // github" does mean a branch.
    if (branchWord.isEmpty() && services.contains(branch, Qt::CaseInsensitive))
        return {};
    // The captured word includes its space, hence the space in the comparison.
    return {{u"action"_s, u"push"_s}, {u"branch"_s, branch}, {u"create"_s, branchWord.toLower() == u"new branch "}};
}

// Empty for any other message.
static QJsonObject requestInPhrase(const QString &message)
{
    static const QRegularExpression initialize =
        wholeMessage(u"(?i)initialize git|git init|initialize this repository"_s);
    // Only the words ignore case; the address is matched and passed on as typed. The same goes for
    // the branch and the commit message below.
    static const QRegularExpression connect =
        wholeMessage(uR"((?i:connect (?:origin to |to )?)((?:https://%1/|git@%1:)[\w.-]+/[\w.-]+))"_s.arg(
            QRegularExpression::escape(gitHubHost)));
    static const QRegularExpression push = wholeMessage(u"(?i)git push|push( the code| my changes| changes)?"_s);
    static const QRegularExpression pushToBranch = wholeMessage(
        uR"((?i:(?:please )?(?:git )?push (?:HEAD )?to (?:the )?(new branch |branch )?)(\w[\w./-]*)[.!]?)"_s);
    // The message can't be empty or hold a quotation mark. Such a text is not taken for this
    // phrase.
    static const QRegularExpression commitWithMessage =
        wholeMessage(u"(?i:commit(?: the code| all changes)? with message )\"([^\"]+)\""_s);
    static const QRegularExpression commit = wholeMessage(u"(?i)commit (the code|(all|my|the) changes)"_s);
    static const QRegularExpression deploy =
        wholeMessage(u"(?i)deploy (?:to )?vercel (preview|production|prod)[.!]?"_s);

    QRegularExpressionMatch match;
    if (message.contains(initialize))
        return {{u"action"_s, u"initialize"_s}};
    if (message.contains(connect, &match))
        return {{u"action"_s, u"connect"_s}, {u"url"_s, match.captured(1)}};
    if (message.contains(push))
        return {{u"action"_s, u"push"_s}};
    if (message.contains(pushToBranch, &match))
        return pushTo(match.captured(1), match.captured(2));
    if (message.contains(commitWithMessage, &match))
        return {{u"action"_s, u"commit"_s}, {u"message"_s, match.captured(1)}};
    if (message.contains(commit))
        return {{u"action"_s, u"commit"_s}, {u"message"_s, u"Update project files"_s}};
    if (message.contains(deploy, &match)) {
        // "prod" and "production" both end up as production.
        const bool isPreview = match.captured(1).toLower() == u"preview";
        return {{u"action"_s, u"deploy"_s}, {u"target"_s, isPreview ? u"preview"_s : u"production"_s}};
    }
    return {};
}

std::optional<ShipRequest> ShipRequest::direct(const QString &message)
{
    // Trimmed because the patterns must cover the text from its first character to its last.
    const QJsonObject request = requestInPhrase(message.trimmed());
    if (request.isEmpty())
        return std::nullopt;
    try {
        return parse(QJsonDocument(request).toJson(QJsonDocument::Compact));
    } catch (const Problem &) {
        // A phrase whose values parse() refuses counts as an ordinary message, and the user sees
        // no error for it.
        return std::nullopt;
    }
}
