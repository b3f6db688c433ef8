#include "engine/git/RemoteLocation.h"

#include "base/Characters.h"
#include "base/Problem.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

// "git@host:path" is the short form of an SSH address.
static QString longForm(QString address)
{
    const qsizetype colon = address.indexOf(u':');
    if (address.contains("://"_L1) || !address.startsWith("git@"_L1) || colon < 0)
        return address;
    return "ssh://"_L1 + address.replace(colon, 1, u'/');
}

static bool isNetworkAddress(const QString &text, const QUrl &url)
{
    // The scheme is taken from the text, because QUrl puts it into lower case.
    const bool isSsh = text.startsWith("ssh://"_L1);
    const bool hasLogin = url.authority(QUrl::FullyEncoded).contains(u'@');
    // The card shows the address as it was typed, and a Cyrillic letter would pass for a Latin one. Its "xn--" form is
    // taken.
    const QString host = text.section(u'/', 2, 2);
    const bool isPlain = std::ranges::all_of(host, [](QChar letter) { return letter < u'\x80'; });
    return (isSsh || text.startsWith("https://"_L1)) && url.isValid() && isPlain && !url.host().isEmpty() &&
           (!hasLogin || (isSsh && url.userInfo() == "git"_L1)) && !url.hasQuery() && !url.hasFragment() &&
           url.path().size() >= 2;
}

RemoteLocation::RemoteLocation(const QString &address) : location(address), path(address)
{
    const bool isLocal = address.startsWith(u'/');
    const QString text = longForm(address);
    const QUrl url(text, QUrl::StrictMode);
    if (Characters::hasHidden(address) || !(isLocal || isNetworkAddress(text, url))) {
        throw Problem(
            u"Use an HTTPS or SSH Git URL without embedded credentials, or an absolute local repository path."_s);
    }
    if (!isLocal) {
        host = url.host();
        path = url.path();
    }
}

GitArguments RemoteLocation::options() const
{
    const QByteArray protocol = host.isEmpty() ? "file" : takesPassword() ? "https" : "ssh";
    return {"-c", "protocol." + protocol + ".allow=always"};
}

QUrl RemoteLocation::comparisonPage(const QString &branch) const
{
    QStringList names = path.split(u'/', Qt::SkipEmptyParts);
    if (host != gitHubHost || names.size() != 2)
        throw Problem(u"Pull requests require a %1 remote."_s.arg(gitHubHost));
    if (names.last().endsWith(".git"_L1))
        names.last().chop(4);
    static const QRegularExpression validName(uR"(\A(?!\.\.?\z)[A-Za-z0-9_.-]+\z)"_s);
    if (names.filter(validName) != names)
        throw Problem(u"Invalid GitHub repository name."_s);

    QUrl page("https://"_L1 + gitHubHost);
    page.setPath(u'/' + names.join(u'/') + "/compare/"_L1 + branch, QUrl::DecodedMode);
    page.setQuery(u"expand=1"_s);
    if (!page.isValid())
        throw Problem(u"Invalid comparison URL."_s);
    return page;
}

bool RemoteLocation::isValidName(const QString &remote)
{
    static const QRegularExpression name(uR"(\A[A-Za-z0-9_][A-Za-z0-9_.-]*\z)"_s);
    return remote.contains(name);
}
