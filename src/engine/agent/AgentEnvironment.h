#pragma once

#include "engine/agent/Access.h"

#include <QList>
#include <QString>

/// What the agent sees of the world besides files. It inherits nothing from our own environment.
struct AgentEnvironment
{
    QString project;
    QString scratch;
    /// Folders with our own commands, before those of the system.
    QStringList tools;
    Access access = Access::ask;
    quint16 commandPort = 0;
    QString commandKey;
    QString serverPassword;
    QByteArray configuration;

    /// As "NAME=value".
    QList<QByteArray> variables() const;
};
