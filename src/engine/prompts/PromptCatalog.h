#pragma once

#include "base/Task.h"
#include "engine/prompts/PromptRelease.h"

#include <QDateTime>
#include <QHash>
#include <QUuid>

class Backend;
class Http;

/// Chooses the prompts of each conversation: the newest that the backend has published, else the built-in ones.
///
/// Nobody hears of its failures, because there is always a set to work with.
class PromptCatalog
{
public:
    /// Keeps the newest release in `cacheFile`.
    PromptCatalog(Http &http, const Backend &backend, const QByteArray &publicKey,
        const QString &cacheFile = standardCacheFile());

    /// A conversation keeps its prompts until the program quits, even when newer ones arrive.
    PromptSet promptsFor(const QUuid &conversation, qint64 now = QDateTime::currentSecsSinceEpoch());

    /// Looks for a release at once and then every quarter of an hour. Start it anew for another account.
    Task<> run(QString token);
    Task<> refresh(QString token);

private:
    static QString standardCacheFile();
    Task<> adopt(QByteArray published);

    Http &m_http;
    const Backend &m_backend;
    const QByteArray m_publicKey;
    const QString m_cacheFile;
    std::optional<PromptRelease> m_latest;
    QHash<QUuid, PromptSet> m_conversations;
};
