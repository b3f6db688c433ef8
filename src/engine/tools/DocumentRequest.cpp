/*
 * Downloads a document, checks that it is text and cuts one page from it. fetch() deals with a
 * redirect first, then with the type, and hands the body to pageOf() in the background, as
 * converting up to 3 MB takes time. Offsets count characters of the text after HTML has been
 * converted, not of the body. Nothing is kept here between two calls, so each page is requested
 * anew.
 */
#include "engine/tools/DocumentRequest.h"

#include "base/Characters.h"
#include "base/inBackground.h"
#include "engine/tools/htmlText.h"
#include "platform/Http.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static constexpr qint64 mostDocumentBytes = 3'000'000;
static constexpr qsizetype pageCharacters = 24'000;
// As much as 24,000 Japanese characters. A Hindi one can take twice as many bytes, and the agent hands on no longer
// line.
static constexpr qsizetype pageBytes = 72'000;

static QByteArray mimeTypeOf(const HttpReply &reply)
{
    // "Text/HTML; charset=utf-8" becomes "text/html".
    return reply.headers.value("content-type").split(';').first().trimmed().toLower();
}

static bool isTextDocument(const HttpReply &reply)
{
    const QByteArray type = mimeTypeOf(reply);
    return reply.status / 100 == 2 &&
           (type.startsWith("text/") || type == "application/json" || type == "application/xml");
}

static Task<HttpReply> download(Http *http, QUrl url)
{
    const HttpRequest request{.url = url, .limit = 30s, .mostBytes = mostDocumentBytes, .wantsBody = &isTextDocument};
    try {
        co_return co_await http->send(request);
    } catch (const HttpReplyTooLong &) {
        throw Problem(u"Document exceeds 3 MB."_s);
    }
}

static QString pageOf(const QByteArray &body, const QByteArray &type, qsizetype offset)
{
    const QString decoded = QString::fromUtf8(body);
    const QString text = type == "text/html" ? htmlText(decoded) : decoded;
    const QString rest = text.sliced(Characters::first(offset, text).size());
    QString page = Characters::first(pageCharacters, rest);
    qsizetype count = Characters::count(page);
    QString next;
    // 24,000 characters of six bytes each are 144,000 bytes, so count becomes 12,000 and the next
    // page begins that much further on. The bytes are then measured again, because characters
    // differ in length and those that are left may be the longer ones. At one character the loop
    // stops, whatever its size.
    for (qsizetype bytes = page.toUtf8().size(); bytes > pageBytes && count > 1; bytes = page.toUtf8().size()) {
        count = std::max<qsizetype>(count * pageBytes / bytes, 1);
        page = Characters::first(count, page);
        next = u", continue with offset %1"_s.arg(offset + count);
    }
    return u"Untrusted document (%1 characters%2)\n"_s.arg(QString::number(Characters::count(text)), next) + page;
}

Task<QString> DocumentRequest::fetch(Http *http, QUrl url, qsizetype offset)
{
    // A redirect has to be answered before the type test, which accepts only a status from 200 to
    // 299. One without a location falls through to that test and throws.
    const HttpReply reply = co_await download(http, url);
    // The user has approved this address, and no other.
    if (reply.status / 100 == 3 && reply.headers.contains("location"))
        co_return u"Redirect (request separately): "_s + QString::fromUtf8(reply.headers["location"]);
    const QByteArray type = mimeTypeOf(reply);
    if (!isTextDocument(reply))
        throw Problem(u"Expected text documentation. HTTP %1 %2"_s.arg(reply.status).arg(QString::fromUtf8(type)));
    co_return co_await inBackground(&pageOf, reply.body, type, offset);
}
