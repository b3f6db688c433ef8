#include "engine/backend/BackendSettings.h"

#include "base/JsonReader.h"
#include "platform/Resources.h"

#include <QFile>

using namespace Qt::StringLiterals;

BackendSettings BackendSettings::load()
{
    QFile file(Resources::file(u"backend.json"_s));
    if (!file.open(QFile::ReadOnly))
        qFatal("%s is missing.", qPrintable(file.fileName()));
    BackendSettings settings = fromJson<BackendSettings>(file.readAll());

    const auto chosen = [](const char *name, const QByteArray &otherwise) {
        return qEnvironmentVariableIsSet(name) ? QByteArray::fromBase64(qgetenv(name)) : otherwise;
    };
    settings.promptKey = chosen("BRINDLARK_PROMPT_KEY", settings.promptKey);
    settings.searchKey = chosen("BRINDLARK_SEARCH_KEY", settings.searchKey);
    if (qEnvironmentVariableIsSet("BRINDLARK_BACKEND"))
        settings.address = QUrl(qEnvironmentVariable("BRINDLARK_BACKEND"));
    // Whoever can read on the way would have the account.
    if (settings.address.scheme() != u"https")
        qFatal(
            "The backend's address must begin with https://, unlike \"%s\".", qPrintable(settings.address.toString()));
    return settings;
}

OwnCertificate BackendSettings::ownCertificate() const
{
    const QString file = qEnvironmentVariable("BRINDLARK_BACKEND_CERTIFICATE");
    return file.isEmpty() ? OwnCertificate() : OwnCertificate{address, QSslCertificate::fromPath(file)};
}
