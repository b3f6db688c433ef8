#include "engine/agent/Agent.h"

Agent::Agent(const QString &folder, Access access) : m_folder(folder), m_access(access) {}

Agent::~Agent() = default;

bool Agent::isOpen() const
{
    return false;
}

void Agent::start(const AgentStart &)
{
    QMetaObject::invokeMethod(
        this, [this] { emit failed(QStringLiteral("This build cannot start the agent yet.")); }, Qt::QueuedConnection);
}

void Agent::ask(const QString &) {}

void Agent::decide(const Approval &, bool) {}

void Agent::noteModelActivity() {}

void Agent::fail(const QString &) {}

void Agent::stop() {}
