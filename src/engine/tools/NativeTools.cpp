/*
 * Answers one JSON-RPC message at a time from a table of tools. reply() picks the method, and a
 * tools/call goes on to call(), which runs the tool and wraps its item with contentOf(). A tool
 * that fails still gives a result, marked with isError, while an unknown method gives a JSON-RPC
 * error.
 */
#include "engine/tools/NativeTools.h"

#include "base/Problem.h"

#include <QBuffer>
#include <QImage>
#include <QJsonDocument>

using namespace Qt::StringLiterals;

QJsonObject NativeTools::textItem(const QString &text)
{
    return {{u"type"_s, u"text"_s}, {u"text"_s, text}};
}

QJsonObject NativeTools::imageItem(const QImage &screenshot)
{
    constexpr int longestSide = 1'920;
    constexpr int quality = 82;
    if (screenshot.isNull())
        throw Problem(u"No screenshot available."_s);
    // 3,840 by 2,160 gets the factor 0.5 and becomes 1,920 by 1,080; a smaller image keeps its
    // size. Fractions are cut off, so 4,000 by 2 would become 1,920 by 0, which the next test
    // refuses.
    const double factor = std::min(double(longestSide) / std::max(screenshot.width(), screenshot.height()), 1.0);
    const QSize size(int(screenshot.width() * factor), int(screenshot.height() * factor));
    if (size.isEmpty())
        throw Problem(u"Empty screenshot."_s);

    QBuffer jpeg;
    if (!screenshot.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).save(&jpeg, "jpeg", quality))
        throw Problem(u"Screenshot encoding failed."_s);
    return {{u"type"_s, u"image"_s}, {u"mimeType"_s, u"image/jpeg"_s},
        {u"data"_s, QString::fromLatin1(jpeg.data().toBase64())}};
}

static QJsonArray contentOf(const QJsonObject &item)
{
    // The agent drops a whole answer with an item that it can't read, and would wait for ever.
    if (!item[u"type"].isString())
        throw Problem(u"The tool gave no readable result."_s);
    // The bounds go in front as a text of their own, and the item follows unchanged.
    if (item[u"bounds"].isString())
        return {NativeTools::textItem("Global screen bounds " + item[u"bounds"].toString()), item};
    return {item};
}

// Whatever goes wrong is told to the model as the output of the tool.
static Task<QJsonObject> call(QJsonObject parameters, bool isTooLong, NativeTools::Table tools)
{
    QString failure;
    try {
        // The size is that of the whole message, not of the arguments alone. It is tested before
        // the tool is looked up, so a call that is too long runs nothing.
        if (isTooLong)
            throw Problem(u"A call may hold 64 KB at most. Pass less."_s);
        const NativeTools::Tool tool = tools.value(parameters[u"name"].toString());
        if (!tool)
            throw Problem(u"Tool unavailable."_s);
        const QJsonObject item = co_await tool(parameters[u"arguments"].toObject());
        co_return QJsonObject{{u"content"_s, contentOf(item)}};
    } catch (const std::exception &problem) {
        failure = QString::fromUtf8(problem.what());
    }
    co_return QJsonObject{{u"isError"_s, true}, {u"content"_s, QJsonArray{NativeTools::textItem(failure)}}};
}

static QJsonObject initializeResult(const QJsonObject &parameters)
{
    // The client gets back the protocol version that it asked for, and the one given here if it
    // named none.
    return {
        {u"protocolVersion"_s, parameters[u"protocolVersion"].toString(u"2025-03-26"_s)},
        {u"capabilities"_s, QJsonObject{{u"tools"_s, QJsonObject()}}},
        {u"serverInfo"_s, QJsonObject{{u"name"_s, u"morvik"_s}, {u"version"_s, u"1"_s}}},
    };
}

Task<QByteArray> NativeTools::reply(QByteArray message, Table tools)
{
    // Text that is no JSON object gives an empty object here, and so no answer. A message without
    // an id gets none either: in JSON-RPC it is a notification.
    const QJsonObject request = QJsonDocument::fromJson(message).object();
    const QString method = request[u"method"].toString();
    const QJsonObject parameters = request[u"params"].toObject();
    if (!request[u"method"].isString() || !request.contains(u"id"))
        co_return {};

    // The id goes back as it came, a number or a string, so that the client can match the answer
    // to its request.
    QJsonObject reply{{u"jsonrpc"_s, u"2.0"_s}, {u"id"_s, request[u"id"]}};
    if (method == u"initialize")
        reply[u"result"] = initializeResult(parameters);
    else if (method == u"ping")
        reply[u"result"] = QJsonObject();
    else if (method == u"tools/list")
        reply[u"result"] = QJsonObject{{u"tools"_s, descriptionsOf(tools)}};
    else if (method == u"tools/call")
        reply[u"result"] = co_await call(parameters, message.size() > mostCallBytes, tools);
    else
        reply[u"error"] = QJsonObject{{u"code"_s, -32601}, {u"message"_s, u"Method not found"_s}};
    co_return QJsonDocument(reply).toJson(QJsonDocument::Compact);
}
