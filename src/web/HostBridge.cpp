/*
 * Puts the functions of `host` into a page and carries its calls: each comes as a console line of
 * password and JSON, and its answer goes back as source that settles the same number.
 */
#include "web/HostBridge.h"

#include <QFile>
#include <QJsonDocument>

using namespace Qt::StringLiterals;

QList<QWebEngineScript> HostBridge::scripts(const QStringList &functions) const
{
    if (functions.isEmpty())
        return {};
    QFile body(u":/web/hostBridge.js"_s);
    body.open(QFile::ReadOnly);
    QWebEngineScript script;
    script.setWorldId(QWebEngineScript::MainWorld);
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    // One arg() with all three texts fills them in a single pass, so a %1 or %2 inside the
    // script's body stays as it is.
    script.setSourceCode(u"((password, names) => {%1})('%2', ['%3']);"_s.arg(
        QString::fromUtf8(body.readAll()), m_password, functions.join(u"', '")));
    return {script};
}

QString HostBridge::sourceOfAnswer(int number, const QJsonObject &answer)
{
    return u"void host.settle(%1, %2);"_s.arg(
        QString::number(number), QString::fromUtf8(QJsonDocument(answer).toJson(QJsonDocument::Compact)));
}

std::optional<WebMessage> HostBridge::read(const QString &consoleLine) const
{
    if (!consoleLine.startsWith(m_password))
        return std::nullopt;
    // After the password, text that isn't JSON still yields a message, with number 0 and an empty
    // name.
    const QJsonDocument call = QJsonDocument::fromJson(QStringView(consoleLine).mid(m_password.size()).toUtf8());
    return WebMessage{call[u"number"].toInt(), call[u"name"].toString(), call[u"body"]};
}
