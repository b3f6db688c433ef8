// Starts a relay and shows how to ask it. See tools/relay.

#include "engine/relay/Relay.h"
#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "engine/inference/LocalTokens.h"
#include "engine/inference/Near.h"
#include "platform/Settings.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <cstdio>

static void print(const QString &line)
{
    std::printf("%s\n", qPrintable(line));
    std::fflush(stdout);
}

static Task<QJsonObject> tellTime(QJsonObject)
{
    co_return QJsonObject{{"type", "text"}, {"text", QDateTime::currentDateTime().toString()}};
}

/// Shows what the window would show.
class Driver : public QObject, ProblemListener
{
public:
    Driver(Backend &backend, ModelService &models) : m_backend(backend), m_models(models) { m_work.start(run()); }

private:
    Task<> run()
    {
        const Account account = co_await m_backend.requestAccount("signup");
        m_relay = std::make_unique<Relay>(m_models, RelayChat{.id = QUuid::createUuid(), .token = account.token});
        m_relay->native["web_search"] = &tellTime;
        connect(
            m_relay.get(), &Relay::failed, this, [](const QString &sentence) { print("The user reads: " + sentence); });
        connect(m_relay.get(), &Relay::modelResponse, this,
            [](int status) { print("The model service answered " + QString::number(status)); });
        const QString end = QString(" http://127.0.0.1:%1%3 -H 'Authorization: Bearer %2' -d '%4'")
                                .arg(m_relay->start())
                                .arg(m_relay->capability());
        print("curl" + end.arg("/v1/chat/completions",
                           R"({"model":"deepseek-v4-1-flash-1214","messages":[{"role":"user","content":"Hello"}]})"));
        print("curl" + end.arg("/mcp", R"({"id":1,"method":"tools/list"})"));
    }
    void hear(const Problem &problem) override
    {
        print(problem.sentence());
        QCoreApplication::exit(1);
    }

    Backend &m_backend;
    ModelService &m_models;
    std::unique_ptr<Relay> m_relay;
    Scope m_work{*this};
};

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    Settings settings(folder.filePath("settings"));
    const BackendSettings place = BackendSettings::load();
    NetworkHttp http(place.ownCertificate());
    Backend backend(http, settings, place.address);
    LocalTokens tokens;
    Near near(backend, tokens);
    Driver driver(backend, near);
    return application.exec();
}
