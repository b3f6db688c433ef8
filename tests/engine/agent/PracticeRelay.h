#pragma once

#include "engine/agent/AgentStart.h"

#include <QJsonDocument>
#include <QProcess>

/// Runs relay.mjs, which stands in for the relay.
class PracticeRelay
{
public:
    explicit PracticeRelay(const QString &testsFolder)
    {
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start("node", {testsFolder + "/engine/agent/relay.mjs"});
        if (!m_process.waitForReadyRead())
            qFatal("The practice relay did not start.");
        m_address = QJsonDocument::fromJson(m_process.readLine());
    }
    ~PracticeRelay()
    {
        m_process.closeWriteChannel();
        m_process.waitForFinished();
    }
    Q_DISABLE_COPY(PracticeRelay)

    AgentStart start() const
    {
        AgentStart start;
        start.relayPort = quint16(m_address["port"].toInt());
        start.relayKey = m_address["key"].toString();
        return start;
    }

private:
    QProcess m_process;
    QJsonDocument m_address;
};
