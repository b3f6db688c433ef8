#include "engine/agent/WorkerPermissions.h"

#include "base/inBackground.h"
#include "platform/agentAddress.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QUrlQuery>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static QHostAddress anyAddressOfAgents()
{
    // Without the last one, which is for broadcasts.
    static constexpr quint32 first = 127U << 24 | firstOfAgents << 16, end = (128U << 24) - 1;
    return QHostAddress(first + QRandomGenerator::system()->bounded(end - first));
}

WorkerPermissions::WorkerPermissions(Http &http, const QString &folder)
    : m_http(http)
    , m_folder(folder)
    , m_password(QUuid::createUuid().toString(QUuid::WithoutBraces))
    , m_address(anyAddressOfAgents())
{
    // The agent listens a second later. As long as this server is at the same port of another address, nobody can take
    // the port for all addresses.
    if (!m_port.listen(QHostAddress(agentAddress)))
        throw Problem(u"Could not reserve the agent connection."_s);
    m_port.pauseAccepting();
}

HttpRequest WorkerPermissions::request(const QString &path) const
{
    QUrl url(u"http://%1:%2%3"_s.arg(m_address.toString()).arg(port()).arg(path));
    QUrlQuery query;
    query.addQueryItem(u"directory"_s, QString::fromLatin1(QUrl::toPercentEncoding(m_folder)));
    url.setQuery(query);
    const QByteArray login = "opencode:" + m_password.toUtf8();
    HttpRequest request;
    request.url = url;
    request.headers = {{"Authorization", "Basic " + login.toBase64()}};
    request.limit = 3s;
    return request;
}

Task<bool> WorkerPermissions::isBusy(QString session) const
{
    const HttpReply reply = co_await m_http.send(request(u"/session/status"_s));
    if (reply.status != 200)
        throw Problem(u"OpenCode did not say what it does."_s);
    const QString state = QJsonDocument::fromJson(reply.body)[session][u"type"].toString();
    co_return state == u"busy"_s || state == u"retry"_s;
}

// ---- Finding an entry

// The input as Approval::make() keeps it, so both go through it.
static Approval approvalOf(const QJsonObject &entry, const QString &folder)
{
    const QJsonObject input = entry[u"metadata"].toObject();
    QJsonObject toolCall{{"toolCallId", entry[u"tool"][u"callID"]}, {"rawInput", input}};
    if (entry[u"permission"] == u"bash"_s) {
        toolCall[u"kind"] = u"execute"_s;
        toolCall[u"title"] = u"Run command"_s;
    } else if (entry[u"permission"] == u"edit"_s && !input.contains(u"files") && !input.contains(u"movePath")) {
        toolCall[u"kind"] = u"edit"_s;
        const QJsonValue file = input[input.contains(u"filepath") ? u"filepath"_s : u"filePath"_s];
        toolCall[u"locations"] = QJsonArray{QJsonObject{{"path", file}}};
    }
    return Approval::make(-1, toolCall, folder, u"once"_s, u"reject"_s);
}

QString WorkerPermissions::pendingID(const QByteArray &list, const QString &session, const Approval &approval)
{
    if (approval.callID.isEmpty() || approval.inputKey.isEmpty())
        return {};
    const QString permission = approval.kind == u"execute"_s ? u"bash"_s : u"edit"_s;
    QStringList ids;
    for (const QJsonValue &entry : QJsonDocument::fromJson(list).array()) {
        if (entry[u"sessionID"] == session && entry[u"permission"] == permission &&
            entry[u"tool"][u"callID"] == approval.callID &&
            Approval::inputKeyOf(entry[u"metadata"].toObject(), approval.kind) == approval.inputKey)
            ids.append(entry[u"id"].toString());
    }
    // It becomes part of an address.
    static const QRegularExpression valid(u"\\Aper_[a-zA-Z0-9_-]+\\z"_s);
    return ids.size() == 1 && valid.match(ids[0]).hasMatch() ? ids[0] : QString();
}

static std::optional<Approval> firstWaiting(const QByteArray &list, const QString &session, const QString &folder)
{
    for (const QJsonValue &entry : QJsonDocument::fromJson(list).array()) {
        if (entry[u"sessionID"] != session)
            continue;
        Approval approval = approvalOf(entry.toObject(), folder);
        approval.workerRequest = WorkerPermissions::pendingID(list, session, approval);
        if (approval.workerRequest.isEmpty()) {
            throw WorkerPermissions::Ambiguous(
                u"OpenCode is waiting for a request Brindlark couldn’t verify. Continue to request it again."_s);
        }
        return approval;
    }
    return std::nullopt;
}

Task<std::optional<Approval>> WorkerPermissions::waiting(QString session) const
{
    const HttpReply reply = co_await m_http.send(request(u"/permission"_s));
    if (reply.status != 200)
        co_return std::nullopt;
    co_return co_await inBackground(&firstWaiting, reply.body, session, m_folder);
}

Task<> WorkerPermissions::reconcile(QString session, Approval approval, bool yes, std::function<bool()> isWanted) const
{
    const HttpReply list = co_await m_http.send(request(u"/permission"_s));
    const QString id = list.status == 200 ? pendingID(list.body, session, approval) : QString();
    const bool isAnother = !approval.workerRequest.isEmpty() && approval.workerRequest != id;
    if (id.isEmpty() || isAnother || !isWanted())
        co_return;
    HttpRequest decision = request(u"/permission/%1/reply"_s.arg(id));
    decision.method = "POST";
    decision.headers.emplaceBack("Content-Type", "application/json");
    decision.body = yes ? "{\"reply\":\"once\"}" : "{\"reply\":\"reject\"}";
    co_await m_http.send(decision);
}
