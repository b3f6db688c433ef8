#include "web/IsolatedWorld.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QWebEngineScript scriptOfEveryFrame(int world, const QString &source)
{
    QWebEngineScript script;
    script.setWorldId(world);
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setRunsOnSubFrames(true);
    script.setSourceCode(source);
    return script;
}

static QString jsonOf(const QJsonArray &values)
{
    return QString::fromUtf8(QJsonDocument(values).toJson(QJsonDocument::Compact));
}

QList<QWebEngineScript> IsolatedWorld::scripts() const
{
    QFile body(u":/web/isolatedWorld.js"_s);
    body.open(QFile::ReadOnly);
    return {scriptOfEveryFrame(id, u"((password) => {%1})('%2');"_s.arg(QString::fromUtf8(body.readAll()), m_password)),
        // Else a page that asks for a window is given one that goes at once.
        scriptOfEveryFrame(QWebEngineScript::MainWorld, u"window.open = () => null;"_s),
        // Nobody reads what a page logs, but each line would pass through the main thread, ahead of the user's clicks.
        scriptOfEveryFrame(QWebEngineScript::MainWorld,
            u"for (const name in console) if (typeof console[name] === 'function') console[name] = () => {};"_s)};
}

QString IsolatedWorld::sourceOfCall(int call, const QString &body, const QJsonObject &arguments)
{
    QJsonArray values;
    for (const QJsonValue &value : arguments)
        values.append(value);
    // Parsed from a text, because in a literal a member named __proto__ would bring members of its own.
    return u"void answerCall(%1, () => (async (%2) => {%3\n})(...JSON.parse(...%4)));"_s.arg(
        QString::number(call), arguments.keys().join(u','), body, jsonOf({jsonOf(values)}));
}

QString IsolatedWorld::sourceOfPing()
{
    return u"void globalThis.answerCall?.(0, () => null);"_s;
}

std::optional<IsolatedWorld::Message> IsolatedWorld::read(const QString &consoleLine)
{
    if (!consoleLine.startsWith(m_password))
        return std::nullopt;
    const QJsonObject content =
        QJsonDocument::fromJson(QStringView(consoleLine).mid(m_password.size()).toUtf8()).object();
    if (content.contains(u"link")) {
        using enum WebNavigation::Link;
        m_press = {QUrl(content[u"link"].toString()), content[u"inMainFrame"].toBool() ? inMainFrame : inInnerFrame,
            QDeadlineTimer(5s)};
        return Message{Message::Kind::link, content};
    }
    return Message{content.contains(u"document") ? Message::Kind::document : Message::Kind::answer, content};
}

WebNavigation::Link IsolatedWorld::takeLink(const QUrl &url)
{
    if (m_press.url != url || m_press.validity.hasExpired())
        return WebNavigation::Link::none;
    return std::exchange(m_press, {}).link;
}
