#pragma once

#include "platform/WebEngine.h"

#include <QUuid>
#include <QWebEngineScript>

#include <optional>

/// The object `host`, through which a page's own script calls us.
///
/// Like the IsolatedWorld it writes to the console. Its password is another one, and only the main frame gets it.
class HostBridge
{
public:
    /// To be inserted before the first load. Without functions there is none.
    QList<QWebEngineScript> scripts(const QStringList &functions) const;
    /// The source that settles the promise of a call. It runs in the page's world.
    static QString sourceOfAnswer(int number, const QJsonObject &answer);

    /// `std::nullopt` for any other line.
    std::optional<WebMessage> read(const QString &consoleLine) const;

private:
    const QString m_password = QUuid::createUuid().toString(QUuid::Id128);
};
