#include "engine/account/GoogleLogin.h"
#include "engine/backend/Backend.h"
#include "platform/NetworkHttp.h"
#include "platform/Settings.h"
#include "tests/resultOf.h"
#include "tests/TableHttp.h"
#include "tests/TestBrowser.h"

#include <QCryptographicHash>
#include <QJsonDocument>
#include <QProcess>
#include <QTcpSocket>
#include <QUrlQuery>

using namespace std::chrono_literals;

static constexpr int patience = 30'000;

/// Against a provider that somebody else wrote.
class GoogleLoginTest : public QObject, private ProblemListener
{
    Q_OBJECT

    const QString m_browserScript = QFINDTESTDATA("browser.mjs");
    QProcess m_provider;
    QString m_address;
    TestFolder m_folder;
    Settings m_settings{m_folder.path("settings.ini")};
    TableHttp m_http;
    Backend m_backend{m_http, m_settings, QUrl("https://backend.invalid/secret")};
    std::optional<TestBrowser> m_browser;

    void hear(const Problem &problem) override { QFAIL(problem.what()); }

    void answerWith(int status, const QByteArray &body) { m_http.answers["/secret/login/google"] = {status, {}, body}; }
    Task<QJsonObject> signIn(GoogleTimeouts timeouts = {})
    {
        GoogleLogin login(m_backend, QUrl(m_address + "/o/oauth2/v2/auth"), timeouts);
        co_return co_await login.begin();
    }
    static Task<> keep(Task<QJsonObject> task, QJsonObject *result) { *result = co_await task; }

    /// As the backend does. Gives the claims of the token, or nothing.
    QJsonObject redeem(const QJsonObject &credential)
    {
        const QUrlQuery form{{"grant_type", "authorization_code"}, {"client_id", "brindlark"},
            {"code", credential["code"].toString()}, {"code_verifier", credential["verifier"].toString()},
            {"redirect_uri", QString("http://127.0.0.1:%1/").arg(credential["port"].toInt())}};
        NetworkHttp network;
        const HttpReply reply = resultOf(network.send({.url = m_address + "/token",
            .method = "POST",
            .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
            .body = form.query().toUtf8()}));
        const QByteArray token = QJsonDocument::fromJson(reply.body)["id_token"].toString().toUtf8();
        return QJsonDocument::fromJson(QByteArray::fromBase64(token.split('.').value(1), QByteArray::Base64UrlEncoding))
            .object();
    }

    /// All that the listener sends until it closes the connection.
    static QByteArray answerTo(quint16 port, const QByteArrayList &pieces)
    {
        QTcpSocket socket;
        socket.connectToHost(QHostAddress::LocalHost, port);
        if (!socket.waitForConnected())
            return "refused";
        for (const QByteArray &piece : pieces) {
            socket.write(piece);
            QTest::qWait(10);
        }
        const bool isClosed = QTest::qWaitFor([&] { return socket.state() == socket.UnconnectedState; }, patience);
        return isClosed ? socket.readAll() : "still open";
    }

private slots:
    void initTestCase()
    {
        m_provider.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_provider.start("node", {QFINDTESTDATA("provider.mjs")});
        QVERIFY(m_provider.waitForReadyRead(2 * patience));
        m_address = m_provider.readLine().trimmed();
    }
    void cleanupTestCase()
    {
        m_provider.closeWriteChannel();
        m_provider.waitForFinished();
    }
    void init()
    {
        m_browser.emplace();
        m_browser->thenRuns("exec node '" + m_browserScript.toUtf8() + "' \"$1\"");
        answerWith(200, "{\"client_id\": \"brindlark\"}");
    }

    void theProviderTakesTheCodeOnlyWithOurVerifier()
    {
        QJsonObject credential = resultOf(signIn());
        const QByteArray nonce = credential["nonce"].toString().toUtf8();
        QCOMPARE(redeem(credential)["nonce"].toString(),
            QCryptographicHash::hash(nonce, QCryptographicHash::Sha256).toHex());
        const QString page = m_browser->opened().toString();
        for (const QString &hidden : {QString("secret"), QString(nonce), credential["verifier"].toString()})
            QVERIFY(!page.contains(hidden));

        const QJsonValue otherVerifier = credential["verifier"];
        credential = resultOf(signIn());
        credential["verifier"] = otherVerifier;
        QCOMPARE(redeem(credential), QJsonObject());
    }

    void answersNothingButTheRedirect()
    {
        m_browser->thenRuns({});
        QJsonObject credential;
        Scope work(*this);
        work.start(keep(signIn({.connection = 3s}), &credential));
        const QUrlQuery asked(m_browser->opened());
        const quint16 port = QUrl(asked.queryItemValue("redirect_uri", QUrl::FullyDecoded)).port();
        const QByteArray state = "state=" + asked.queryItemValue("state").toUtf8();
        const QByteArray host = "HOST: 127.0.0.1:" + QByteArray::number(port) + "\r\n";
        const QByteArray line = "GET /?code=4%2Fa&" + state + " HTTP/1.1\r\n";

        const QByteArrayList strangers{
            line + QByteArray(host).replace("127.0.0.1", "localhost") + "\r\n",
            QByteArray(line).replace("/?", "/favicon.ico?") + host + "\r\n",
            QByteArray(line).replace("GET", "POST") + host + "\r\n",
            QByteArray(line).replace(state, state + '&' + state) + host + "\r\n",
            QByteArray(line).replace(state, state + '0') + host + "\r\n",
            line + host + "Long: " + QByteArray(17'000, 'a') + "\r\n\r\n",
            "",
        };
        for (const QByteArray &request : strangers)
            QCOMPARE(answerTo(port, {request}), "");

        const QByteArray answer = answerTo(port, {line, host + '\r', "\n"});
        QCOMPARE(answer.size(), 154);
        QVERIFY(answer.endsWith("\r\n\r\nReturn to Brindlark to finish signing in. You can close this tab."));
        QTRY_COMPARE(credential["code"].toString(), "4/a");
        QCOMPARE(answerTo(port, {}), "refused");
    }

    void saysWhyThereIsNoCode()
    {
        answerWith(200, "{\"client_id\": \"declined\"}");
        QCOMPARE(problemOf(signIn()), "Google sign-in was canceled.");
        m_browser->thenRuns("exit 3");
        QCOMPARE(problemOf(signIn()), "Couldn’t open your browser.");
        m_browser->thenRuns({});
        QCOMPARE(problemOf(signIn({.redirect = 50ms})), "Google sign-in timed out. Try again.");

        for (const auto &[status, body] :
            {std::pair(500, "{\"client_id\": \"a\"}"), {200, "{\"client_id\": \"\"}"}, {200, "<p>"}}) {
            answerWith(status, body);
            QCOMPARE(problemOf(signIn()), "Google sign-in is unavailable. Try Apple.");
        }
    }
};

QTEST_GUILESS_MAIN(GoogleLoginTest)
#include "GoogleLoginTest.moc"
