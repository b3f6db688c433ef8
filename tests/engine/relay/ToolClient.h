#pragma once

#include "engine/relay/Relay.h"
#include "platform/agentAddress.h"

#include <QFile>
#include <QJsonDocument>
#include <QProcess>
#include <QSignalSpy>

/// A client that isn't ours, so that it and the relay can't have misunderstood the protocol alike.
namespace ToolClient {
inline const QString folder = QT_TESTCASE_SOURCEDIR "/engine/relay";

inline bool isInstalled()
{
    return QFile::exists(folder + "/node_modules/@modelcontextprotocol");
}

/// Starts the relay and makes the calls, a JSON list of {name, arguments}. Gives what toolClient.mjs prints.
inline QJsonObject call(Relay &relay, const QString &calls)
{
    const QString address = QStringLiteral("http://%1:%2/mcp").arg(agentAddress).arg(relay.start());
    QProcess client;
    client.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    client.start("node", {folder + "/toolClient.mjs", address, relay.capability(), calls});
    QSignalSpy(&client, &QProcess::finished).wait(30'000);
    return QJsonDocument::fromJson(client.readAll()).object();
}
}
