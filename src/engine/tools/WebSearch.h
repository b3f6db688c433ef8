#pragma once

#include "base/Task.h"

#include <QStringList>

class Backend;
class Http;

/// Searches the web through the backend. Queries and results are sealed, so nothing between the two can read them.
class WebSearch
{
public:
    /// The key is the backend's: an uncompressed point of P-256.
    WebSearch(Http &http, Backend &backend, const QByteArray &searchKey);

    /// The queries without e-mail addresses and telephone numbers. One of which nothing is left is dropped.
    static QStringList cleaned(const QStringList &queries);

    /// Sends the queries as they are, and gives the results as JSON, or else a sentence for the model. Never throws.
    Task<QString> results(QStringList queries, QString token);

private:
    Task<QString> ask(QStringList queries, QString token);
    QByteArray seal(const QStringList &queries, const QByteArray &replyKey) const;

    Http &m_http;
    Backend &m_backend;
    QByteArray m_searchKey;
};
