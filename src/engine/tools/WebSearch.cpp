/*
 * Sends search queries to the backend in a sealed body and turns the sealed answer into JSON for
 * the model. Each search creates a random reply key, which travels inside the request and
 * afterwards opens the response. Problems thrown on the way end in results(), which replaces them
 * with one fixed sentence. Stripping personal details is a separate step, which the search doesn't
 * perform by itself.
 */
#include "engine/tools/WebSearch.h"

#include "base/Problem.h"
#include "engine/backend/Backend.h"
#include "platform/Crypto.h"
#include "platform/Hpke.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

// Requests are filled up to one size, so that their length tells nothing of the queries.
static constexpr qsizetype paddedSize = 2'048;

static Problem searchFailed()
{
    return Problem(u"The search didn't work. Say so briefly, and answer from what you know."_s);
}

// Only what the model can use. An icon, for one, would be a long text without meaning.
static QJsonObject resultForModel(const QJsonObject &found)
{
    // The title and the address are required, and a single result without them fails the whole
    // search. The date and the text may be missing.
    if (!found[u"title"].isString() || !found[u"url"].isString())
        throw searchFailed();
    QJsonObject result;
    for (const QStringView field : {u"title", u"url", u"date", u"text"}) {
        if (found[field].isString())
            result[field] = found[field];
    }
    return result;
}

static QString openResults(const QByteArray &sealed, const QByteArray &replyKey)
{
    // A body that can't be opened becomes empty bytes, which are no JSON array, so it fails in the
    // same way as malformed JSON. An empty array is a valid answer and gives "[]".
    const QJsonDocument found = QJsonDocument::fromJson(Crypto::open(sealed, replyKey).value_or(QByteArray()));
    if (!found.isArray())
        throw searchFailed();
    QJsonArray results;
    for (const QJsonValue result : found.array())
        results.append(resultForModel(result.toObject()));
    return QString::fromUtf8(QJsonDocument(results).toJson(QJsonDocument::Compact));
}

WebSearch::WebSearch(Http &http, Backend &backend, const QByteArray &searchKey)
    : m_http(http)
    , m_backend(backend)
    , m_searchKey(searchKey)
{
}

QStringList WebSearch::cleaned(const QStringList &queries)
{
    constexpr auto unicode = QRegularExpression::UseUnicodePropertiesOption;
    // PCRE's \w lacks the marks, so it would miss an address with an accent of its own, or in Devanagari.
    static const QRegularExpression mailAddress(uR"([\w\p{M}.+\-]+@[\w\p{M}\-]+(\.[\w\p{M}\-]+)+)"_s, unicode);
    // It takes nine digits or more, with up to two separators between neighbours. "+49 30 1234567"
    // has eleven and is removed, while the eight of "2024-05-17" stay.
    static const QRegularExpression telephoneNumber(uR"(\+?\(?\d(?:[ ().\-]{0,2}\d){8,})"_s, unicode);
    static const QRegularExpression outerSpace(uR"(\A\h+|\h+\z)"_s, unicode);
    QStringList remaining;
    for (QString query : queries) {
        // The outer space goes last, because the other two removals can leave spaces at the ends.
        query.remove(mailAddress).remove(telephoneNumber).remove(outerSpace);
        if (!query.isEmpty())
            remaining.append(query);
    }
    return remaining;
}

Task<QString> WebSearch::results(QStringList queries, QString token)
{
    try {
        co_return co_await ask(std::move(queries), std::move(token));
    } catch (const Problem &) {
        // What the network or the key has to say is worded for the user.
        co_return searchFailed().sentence();
    }
}

Task<QString> WebSearch::ask(QStringList queries, QString token)
{
    // The key lives in the coroutine's frame, so it is still there when the reply arrives.
    const QByteArray replyKey = Crypto::randomBytes(32);
    HttpRequest request = m_backend.request("POST", u"search"_s, token);
    request.headers.emplaceBack("Content-Type", "application/octet-stream");
    request.body = seal(queries, replyKey);
    request.limit = 20s;

    const HttpReply reply = co_await m_http.send(std::move(request));
    // This sentence is returned and not thrown, since results() would replace a Problem with the
    // general one.
    if (reply.status == 429)
        co_return u"The user has no web searches left this month. Say so briefly, and answer from what you know."_s;
    if (reply.status != 200)
        throw searchFailed();
    co_return openResults(reply.body, replyKey);
}

QByteArray WebSearch::seal(const QStringList &queries, const QByteArray &replyKey) const
{
    const QJsonObject request{
        {u"queries"_s, QJsonArray::fromStringList(queries)},
        {u"replyKey"_s, QString::fromLatin1(replyKey.toBase64())},
    };
    // JSON allows spaces after the value, so the padding doesn't disturb a parser. A request that
    // is already longer is not cut.
    const QByteArray plain = QJsonDocument(request).toJson(QJsonDocument::Compact).leftJustified(paddedSize, ' ');
    return Hpke::seal(plain, m_searchKey, "brindlark-v1");
}
