#include "engine/account/GoogleLogin.h"

#include "engine/backend/Backend.h"
#include "platform/DesktopPrograms.h"

using namespace Qt::StringLiterals;

constexpr qsizetype longestRequest = 16'384;
constexpr auto lastPage = "HTTP/1.1 200 OK\r\n"
                          "Cache-Control: no-store\r\n"
                          "Content-Type: text/plain\r\n"
                          "Connection: close\r\n"
                          "\r\n"
                          "Return to Brindlark to finish signing in. You can close this tab.";

GoogleLogin::GoogleLogin(Backend &backend, const QUrl &endpoint, GoogleTimeouts timeouts)
    : m_backend(backend)
    , m_endpoint(endpoint)
    , m_timeouts(timeouts)
{
    QObject::connect(&m_listener, &LoopbackServer::accepted, [this](int socket) { m_work.start(serve(socket)); });
    QObject::connect(&m_listener, &LoopbackServer::acceptError, [this] { hear(Problem(m_listener.errorString())); });
}

Task<QJsonObject> GoogleLogin::begin()
{
    const QString client = co_await m_backend.googleClient();
    const quint16 port = m_listener.start();
    // Not awaited: the browser may be back before its opener has ended.
    m_work.start(openBrowser(m_challenge.authorization(m_endpoint, client, port)));
    co_await m_pending;
    if (m_code.isEmpty())
        throw Problem(m_failure.isEmpty() ? u"Google sign-in timed out. Try again."_s : m_failure);
    co_return QJsonObject{
        {u"code"_s, m_code}, {u"port"_s, port}, {u"verifier"_s, m_challenge.verifier}, {u"nonce"_s, m_challenge.nonce}};
}

Task<> GoogleLogin::openBrowser(QUrl page)
{
    try {
        co_await DesktopPrograms::openLink(page);
    } catch (const Problem &) {
        throw Problem(u"Couldn’t open your browser."_s);
    }
}

Task<> GoogleLogin::serve(int socket)
{
    LoopbackConnection connection(socket);
    co_await within(m_timeouts.connection, answer(&connection));
}

// Whatever is not the redirect gets no byte, and leaves the attempt as it is.
Task<> GoogleLogin::answer(LoopbackConnection *connection)
{
    QByteArray request;
    while (!request.contains("\r\n\r\n")) {
        const bool hasRead = co_await connection->read(&request, 8'192);
        if (!hasRead || request.size() > longestRequest)
            co_return;
    }
    const std::optional<QString> code = m_challenge.response(QString::fromUtf8(request), m_listener.serverPort());
    if (!code)
        co_return;
    co_await connection->write(lastPage);
    if (code->isEmpty())
        throw Problem(u"Google sign-in was canceled."_s);
    m_code = *code;
    m_pending.wake();
}

void GoogleLogin::hear(const Problem &problem)
{
    m_failure = problem.sentence();
    m_pending.wake();
}
