#pragma once

#include "engine/library/Line.h"

/// A chat without a project, with no access to files.
struct Conversation
{
    QUuid id = QUuid::createUuid();
    QList<Line> lines = {};

    bool operator==(const Conversation &) const = default;

    /// The beginning of its first line.
    QString title() const;
};
BOOST_DESCRIBE_STRUCT(Conversation, (), (id, lines))
