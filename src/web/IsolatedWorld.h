#pragma once

#include "platform/WebEngine.h"

#include <QDeadlineTimer>
#include <QUuid>
#include <QWebEngineScript>

#include <optional>

/// Our scripts in a page, and what they tell.
///
/// They write to the console, which unlike a web channel reaches us from every frame, and in order with the requests
/// for navigation. Each line begins with a password that the page's own scripts can't see.
class IsolatedWorld
{
public:
    static constexpr int id = QWebEngineScript::ApplicationWorld;

    struct Message
    {
        enum class Kind { document, link, answer };

        Kind kind;
        QJsonObject content;
    };

    /// To be inserted before the first load.
    QList<QWebEngineScript> scripts() const;
    /// The source that runs a function of ours in this world and tells the answer.
    static QString sourceOfCall(int call, const QString &body, const QJsonObject &arguments);
    /// Tells an answer that no call waits for.
    static QString sourceOfPing();

    /// `std::nullopt` for a line of the page's own.
    std::optional<Message> read(const QString &consoleLine);
    /// Whether a request for this address comes from the link that was just pressed. A press counts once.
    WebNavigation::Link takeLink(const QUrl &url);

private:
    struct Press
    {
        QUrl url;
        WebNavigation::Link link = WebNavigation::Link::none;
        QDeadlineTimer validity;
    };

    const QString m_password = QUuid::createUuid().toString(QUuid::Id128);
    Press m_press;
};
