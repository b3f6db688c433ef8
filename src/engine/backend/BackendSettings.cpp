/*
 * Takes the backend's addresses and keys from a JSON resource, lets environment variables replace
 * single fields, and ends the program when flaw() finds something wrong. The check comes after the
 * replacements, so an address from a variable must meet the same rules as one from the resource.
 */
#include "engine/backend/BackendSettings.h"

#include "base/JsonReader.h"
#include "platform/Resources.h"

#include <QFile>

using namespace Qt::StringLiterals;

// A variable that is set but empty still replaces the field; only an unset one leaves it alone.
// Byte arrays are given in Base64, the other fields as plain text.
template <class Setting>
static void takeFromEnvironment(const char *name, Setting &setting)
{
    if (!qEnvironmentVariableIsSet(name))
        return;
    if constexpr (std::is_same_v<Setting, QByteArray>)
        setting = QByteArray::fromBase64(qgetenv(name));
    else
        setting = Setting(qEnvironmentVariable(name));
}

static bool isSecure(const QUrl &address)
{
    return address.scheme() == u"https" && !address.host().isEmpty();
}

BackendSettings BackendSettings::load()
{
    QFile file(Resources::file(u"backend.json"_s));
    if (!file.open(QFile::ReadOnly))
        qFatal("%s is missing.", qPrintable(file.fileName()));
    BackendSettings settings = fromJson<BackendSettings>(file.readAll());

    takeFromEnvironment("BRINDLARK_BACKEND", settings.address);
    takeFromEnvironment("BRINDLARK_PROMPT_KEY", settings.promptKey);
    takeFromEnvironment("BRINDLARK_SEARCH_KEY", settings.searchKey);
    takeFromEnvironment("BRINDLARK_SITE", settings.site);
    takeFromEnvironment("BRINDLARK_APPLE_AUTHORIZATION", settings.appleAuthorization);
    takeFromEnvironment("BRINDLARK_APPLE_DOMAIN", settings.appleDomain);
    takeFromEnvironment("BRINDLARK_APPLE_CLIENT", settings.appleClient);
    takeFromEnvironment("BRINDLARK_GOOGLE_AUTHORIZATION", settings.googleAuthorization);
    if (const QString flaw = settings.flaw(); !flaw.isEmpty())
        qFatal("%s", qPrintable(flaw));
    return settings;
}

// Whoever can read on the way would have the account. No sentence repeats an address, which may hold a secret.
QString BackendSettings::flaw() const
{
    if (!isSecure(address))
        return u"The backend's address must begin with https://."_s;
    // Comparing with an address rebuilt from host and port alone rejects a user name, path, query
    // or fragment. A host followed by :8443 passes, while the same with a slash at the end fails.
    if (!isSecure(site) || site.toString() != u"https://"_s + site.adjusted(QUrl::RemoveUserInfo).authority())
        return u"The site's address must be https://, a host and at most a port."_s;
    if (!isSecure(appleAuthorization))
        return u"Apple's authorization address must begin with https://."_s;
    // Plain http passes for this literal host alone, on whatever port. The name "localhost" fails.
    const bool isOnThisComputer = googleAuthorization.scheme() == u"http" && googleAuthorization.host() == u"127.0.0.1";
    if (!isSecure(googleAuthorization) && !isOnThisComputer)
        return u"Google's authorization address must begin with https:// or http://127.0.0.1."_s;
    return {};
}

OwnCertificate BackendSettings::ownCertificate() const
{
    // An unset variable and an empty one both give the default OwnCertificate.
    const QString file = qEnvironmentVariable("BRINDLARK_BACKEND_CERTIFICATE");
    return file.isEmpty() ? OwnCertificate() : OwnCertificate{address, QSslCertificate::fromPath(file)};
}
