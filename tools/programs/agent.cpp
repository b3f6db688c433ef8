// Starts the real agent in a folder and shows what it tells the application. See tools/agent.

#include "engine/agent/Agent.h"
#include "platform/NetworkHttp.h"
#include "platform/Paths.h"
#include "tests/engine/agent/PracticeRelay.h"

#include <QCommandLineParser>
#include <QElapsedTimer>
#include <QTimer>

#include <cstdio>
#include <iostream>

using namespace Qt::StringLiterals;

static QElapsedTimer sinceStart;

static void print(const char *event, const QString &text)
{
    std::printf("%6.2f s  %-10s %s\n", double(sinceStart.elapsed()) / 1000, event, qPrintable(text));
    std::fflush(stdout);
}

static QString nextLine()
{
    std::string line;
    std::getline(std::cin, line);
    return QString::fromStdString(line);
}

/// Asks on the terminal what the window would ask.
class Driver : public QObject
{
public:
    Driver(Agent &agent, const AgentStart &start, const QString &prompt) : m_agent(agent)
    {
        connect(&agent, &Agent::text, this, [](const QString &piece) { print("text", piece); });
        connect(&agent, &Agent::activity, this, [](const QString &title) { print("activity", title); });
        connect(&agent, &Agent::tool, this, [](const QString &id, const QString &title, const ToolInput &input) {
            print("tool", id + u"  "_s + title + u"  "_s + input.path + u"  "_s + input.activity);
        });
        connect(&agent, &Agent::toolFailed, this, [](const QString &id) { print("failed", id); });
        connect(&agent, &Agent::toolFinished, this, [](const QString &id) { print("finished", id); });
        connect(&agent, &Agent::saved, this,
            [](const SavedFile &file) { print("saved", file.path + u", confirmed on disk:\n"_s + file.patch); });
        connect(&agent, &Agent::permission, this, &Driver::judge);
        connect(&agent, &Agent::finished, this, &Driver::askForPrompt);
        connect(&agent, &Agent::failed, this, [](const QString &sentence) {
            print("ended", sentence);
            QCoreApplication::exit(1);
        });
        // From the event loop, or a failure that comes at once could not end it.
        QTimer::singleShot(0, this, [&agent, start, prompt] {
            agent.start(start);
            agent.ask(prompt);
        });
    }

private:
    void judge(const Approval &approval)
    {
        print("asks", approval.title + u" ("_s + approval.kind + u")\n"_s + approval.details);
        std::printf("Allow? [y/n] ");
        std::fflush(stdout);
        m_agent.decide(approval, nextLine().startsWith(u'y'));
    }

    void askForPrompt()
    {
        print("answered", {});
        std::printf("Next message (empty to end): ");
        std::fflush(stdout);
        const QString prompt = nextLine();
        if (!prompt.isEmpty()) {
            sinceStart.start();
            m_agent.ask(prompt);
            return;
        }
        m_agent.stop();
        QCoreApplication::quit();
    }

    Agent &m_agent;
};

int main(int count, char **arguments)
{
    QCoreApplication application(count, arguments);
    QCommandLineParser options;
    options.addPositionalArgument("folder", "The project.");
    options.addPositionalArgument("prompt", "The first message.");
    options.addOption({"access", "ask, automatic or full", "access", "ask"});
    options.process(application);
    if (options.positionalArguments().size() != 2)
        options.showHelp(1);

    const QString wanted = options.value("access");
    const Access access = wanted == u"full"_s        ? Access::full
                          : wanted == u"automatic"_s ? Access::automatic
                                                     : Access::ask;
    const PracticeRelay relay(TESTS_FOLDER);
    NetworkHttp http;
    sinceStart.start();
    Agent agent(Paths::canonical(options.positionalArguments()[0]), access, http);
    const Driver driver(agent, relay.start(), options.positionalArguments()[1]);
    return application.exec();
}
