#include "engine/files/SecretNames.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

static bool endsWithAny(const QString &name, const QStringList &endings)
{
    return std::ranges::any_of(endings, [&](const QString &end) { return name.endsWith(end, Qt::CaseInsensitive); });
}

bool SecretNames::isKeptFromAgent(const QString &name)
{
    return name.startsWith(u".env"_s, Qt::CaseInsensitive) || endsWithAny(name, {u".key"_s, u".pem"_s});
}

QStringList SecretNames::agentPatterns()
{
    return {u"*.env*"_s, u"*.key"_s, u"*.pem"_s};
}

const QString SecretNames::approvalPattern = uR"((^|/)(\.env|\.(git|ssh|aws|gnupg)(/|$))|\.(key|pem|p12|pfx)$)"_s;

bool SecretNames::needsApproval(const QString &path)
{
    static const QRegularExpression pattern(approvalPattern, QRegularExpression::CaseInsensitiveOption);
    return path.contains(pattern);
}

bool SecretNames::isHidden(const QString &name)
{
    static const QStringList files{u"id_rsa"_s, u"id_ed25519"_s, u"credentials.json"_s};
    static const QStringList endings{u".key"_s, u".pem"_s, u".p12"_s, u".pfx"_s, u".keystore"_s};
    return name.contains(u".env"_s, Qt::CaseInsensitive) || files.contains(name, Qt::CaseInsensitive) ||
           endsWithAny(name, endings);
}
