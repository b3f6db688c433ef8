#include "engine/backend/Backend.h"

#include "platform/Settings.h"
#include "tests/resultOf.h"
#include "tests/TableHttp.h"

#include <QJsonDocument>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class BackendTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    Settings m_settings{m_folder.filePath("settings.ini")};
    TableHttp m_http;
    Backend m_backend{m_http, m_settings, QUrl("https://backend.invalid/")};

    static QString header(const HttpRequest &request, const QByteArray &name)
    {
        for (const auto &[known, value] : request.headers)
            if (known == name)
                return value;
        return {};
    }

private slots:
    void init()
    {
        m_http.answers.clear();
        m_http.requests.clear();
    }

    void signsUp()
    {
        m_http.answers["/signup"] = {200, {}, R"({"token":"key","plan":"free","apple":false,"usage":null})"};
        QCOMPARE(resultOf(m_backend.requestAccount("signup")),
            (Account{.token = u"key"_s, .plan = u"free"_s, .apple = false}));
        QCOMPARE(m_http.requests[0].method, "POST");
        QCOMPARE(m_http.requests[0].body, "{}");
        QCOMPARE(m_http.requests[0].url, QUrl("https://backend.invalid/signup"));
        QVERIFY(header(m_http.requests[0], "Authorization").isNull());
    }

    void refreshesAnAccount()
    {
        m_http.answers["/account"] = {
            200, {}, R"({"plan":"plus","tier":7,"working_banner":1,"apple":true,"usage":{"used":1,"limit":2}})"};
        QCOMPARE(resultOf(m_backend.requestAccount("account", {}, "key")),
            (Account{
                .working_banner = true, .token = u"key"_s, .plan = u"plus"_s, .usage = Usage{.used = 1, .limit = 2}}));
        const HttpRequest &request = m_http.requests[0];
        QCOMPARE(header(request, "Authorization"), "Bearer key");
        QCOMPARE(header(request, "X-Morvik-Usage"), "2");
        QCOMPARE(header(request, "X-Morvik-Device"), m_backend.installation());
        QCOMPARE(
            Settings(m_folder.filePath("settings.ini")).value("morvik.quota.installation"), m_backend.installation());
    }

    void explainsARefusal_data()
    {
        QTest::addColumn<QString>("route");
        QTest::addColumn<HttpReply>("reply");
        QTest::addColumn<QString>("beginning");
        QTest::newRow("sign-in") << "login/google" << HttpReply{401, {}, {}} << "Sign-in expired.";
        QTest::newRow("signed out") << "account" << HttpReply{401, {}, {}} << "Sign in again";
        QTest::newRow("sign-up") << "signup" << HttpReply{429, {}, {}} << "Too many sign-ups.";
        QTest::newRow("too fast") << "account" << HttpReply{429, {{"retry-after", ""}}, {}} << "Too many requests";
        QTest::newRow("redirect") << "account" << HttpReply{302, {}, {}} << "Brindlark returned HTTP 302.";
        QTest::newRow("no account") << "signup" << HttpReply{200, {}, R"({"plan":"free"})"}
                                    << "Brindlark returned an inv";
        QTest::newRow("bad plan") << "account" << HttpReply{200, {}, R"({"plan":1})"} << "Brindlark returned an inv";
        QTest::newRow("bad usage") << "account" << HttpReply{200, {}, R"({"plan":"a","usage":{}})"}
                                   << "Brindlark returned an inv";
    }
    void explainsARefusal()
    {
        QFETCH(QString, route);
        QFETCH(HttpReply, reply);
        QFETCH(QString, beginning);
        m_http.answers['/' + route] = reply;
        const QString problem =
            problemOf(m_backend.requestAccount(route, {}, route == u"account" ? u"key"_s : QString()));
        QVERIFY2(problem.startsWith(beginning), qPrintable(problem));
    }

    void makesReceiptsOfPlausibleCounts_data()
    {
        using Count = std::optional<qint64>;
        QTest::addColumn<QList<Count>>("counts");
        QTest::addColumn<bool>("isPlausible");
        QTest::newRow("smallest") << QList<Count>{1, 0, {}} << true;
        QTest::newRow("largest") << QList<Count>{2'000'000, 2'000'000, 2'000'000} << true;
        QTest::newRow("no input") << QList<Count>{0, 1, {}} << false;
        QTest::newRow("no output count") << QList<Count>{1, {}, {}} << false;
        QTest::newRow("too much input") << QList<Count>{2'000'001, 1, {}} << false;
        QTest::newRow("too much output") << QList<Count>{1, 2'000'001, {}} << false;
        QTest::newRow("more cached than there was") << QList<Count>{1, 1, 2} << false;
        QTest::newRow("negative") << QList<Count>{1, 1, -1} << false;
    }
    void makesReceiptsOfPlausibleCounts()
    {
        QFETCH(QList<std::optional<qint64>>, counts);
        QTEST(TokenReceipt::from({}, counts[0], counts[1], counts[2]).has_value(), "isPlausible");
    }

    void settlesWithoutAWord()
    {
        const auto receipt = TokenReceipt::from(QUuid::createUuid(), 10, 5, 0);
        QVERIFY(resultOf(within(1s, m_backend.settle(*receipt, "key"))));
        const QJsonObject sent = QJsonDocument::fromJson(m_http.requests[0].body).object();
        QCOMPARE(sent, (QJsonObject{{"id", receipt->id.toString(QUuid::WithoutBraces).toUpper()}, {"input", 10},
                           {"output", 5}, {"cached", 0}}));
    }

    void repeatsAReportThatWasNotTaken()
    {
        m_http.answers["/ads/delivery"].status = 404;
        const AdDelivery delivery{.surface = u"banner"_s, .attempted = {u"gravity"_s}};
        QVERIFY(resultOf(within(1s, m_backend.report(delivery, "key"))));
        QCOMPARE(m_http.requests.size(), 1);
        QVERIFY(!m_http.requests[0].body.contains("filled"));

        m_http.answers["/ads/delivery"].status = 503;
        QVERIFY(resultOf(within(4s, m_backend.report(delivery, "key"))));
        QCOMPARE(m_http.requests.size(), 3);
    }

    void reportsNothingInTheClear()
    {
        Backend open(m_http, m_settings, QUrl("http://backend.invalid"));
        QVERIFY(resultOf(within(1s, open.report({}, "key"))));
        QVERIFY(resultOf(within(1s, m_backend.report({}, {}))));
        QVERIFY(m_http.requests.isEmpty());
    }
};

QTEST_GUILESS_MAIN(BackendTest)
#include "BackendTest.moc"
