#pragma once

#include <QHashFunctions>
#include <QUrl>
#include <QUuid>

/// What the composer writes for: a chat of a project, or a new chat, which may have no project yet.
struct DraftID
{
    QUuid thread = {};
    QUrl project = {};

    bool operator==(const DraftID &) const = default;
};

inline size_t qHash(const DraftID &id, size_t seed = 0)
{
    return qHashMulti(seed, id.thread, id.project);
}
