/*
 * Tests how PromptCatalog fetches signed prompts, keeps them and hands them to conversations. Most
 * tests put a release into the table of HTTP answers with publish(), call refresh() and ask with
 * versionIn() what a new conversation would get. The catalogs share one file below m_folder, so a
 * second catalog shows what outlives a restart. The last tests look at PromptSet alone: how
 * sections are joined and whether the built-in ones could be published.
 */
#include "engine/prompts/PromptCatalog.h"

#include "base/Timing.h"
#include "engine/backend/Backend.h"
#include "platform/Settings.h"
#include "tests/engine/prompts/Publisher.h"
#include "tests/LocalBackend.h"
#include "tests/resultOf.h"
#include "tests/TableHttp.h"
#include "tests/TestFolder.h"

using namespace std::chrono_literals;

class PromptCatalogTest : public QObject
{
    Q_OBJECT

    TestFolder m_folder;
    // Members are made in the order they are declared: this needs m_folder, and m_backend needs
    // both m_http and m_settings.
    Settings m_settings{m_folder.path("settings.ini")};
    TableHttp m_http;
    Backend m_backend{m_http, m_settings, QUrl("https://backend.invalid")};
    Publisher m_publisher;
    const qint64 m_now = QDateTime::currentSecsSinceEpoch();

    PromptCatalog catalog() { return {m_http, m_backend, m_publisher.publicKey(), m_folder.path("a/prompts.json")}; }

    // Asks for a new conversation each time, because one that has already asked keeps the prompts
    // it got.
    static int versionIn(PromptCatalog &catalog, qint64 now = QDateTime::currentSecsSinceEpoch())
    {
        return catalog.promptsFor(QUuid::createUuid(), now).version;
    }

    void publish(int version)
    {
        m_http.answers["/prompts/v1"] = {200, {}, m_publisher.publish(Publisher::payload(version, m_now))};
    }

private slots:
    // Removes the stored prompts before each test function, or a version from one test would turn
    // up in the next. The answers in m_http stay.
    void init() { QDir(m_folder.path("a")).removeRecursively(); }

    void givesNewPromptsToNewConversations()
    {
        PromptCatalog prompts = catalog();
        const QUuid earlier = QUuid::createUuid();
        QCOMPARE(prompts.promptsFor(earlier), PromptSet::builtIn());

        publish(3);
        QVERIFY(resultOf(within(1s, prompts.refresh("key"))));
        // This conversation asked before the refresh, so it stays with the built-in prompts while
        // a new one gets version 3.
        QCOMPARE(prompts.promptsFor(earlier), PromptSet::builtIn());
        QCOMPARE(versionIn(prompts), 3);
        // The payload lives 86'400 seconds from m_now, so it is over at exactly that moment and
        // the built-in version 2 is used.
        QCOMPARE(versionIn(prompts, m_now + 86'400), 2); // It has expired.

        PromptCatalog afterRestart = catalog();
        QCOMPARE(versionIn(afterRestart), 3);
    }

    void neverGoesBack()
    {
        PromptCatalog prompts = catalog();
        // 4 comes after 5 and must be passed over, yet the refresh itself still succeeds.
        for (const int version : {2, 5, 4, 5}) {
            publish(version);
            QVERIFY(resultOf(within(1s, prompts.refresh("key"))));
        }
        QCOMPARE(versionIn(prompts), 5);
        // Version 6 is well signed and newer, so only the status 302 can keep it from being taken.
        m_http.answers["/prompts/v1"] = {302, {}, m_publisher.publish(Publisher::payload(6, m_now))};
        QVERIFY(resultOf(within(1s, prompts.refresh("key"))));
        // With no answer left in the table, the refresh still succeeds and version 5 remains.
        m_http.answers.clear();
        QVERIFY(resultOf(within(1s, prompts.refresh("key"))));
        QCOMPARE(versionIn(prompts), 5);
    }

    void takesThemFromTheLocalBackend()
    {
        LocalBackend local;
        // Holds the bare payload, without the signing that publish() does. The catalog below gets
        // the key of this backend, not that of m_publisher.
        local.folder().write("prompts.json", Publisher::payload(7, m_now));
        PromptCatalog prompts(local.http, local.backend, local.place.promptKey, m_folder.path("a/prompts.json"));
        QVERIFY(resultOf(within(3s, prompts.refresh(local.token()))));
        QCOMPARE(versionIn(prompts), 7);
    }

    void joinsTheSectionsThatFit()
    {
        const PromptSet prompts{
            1, {{"core", "A"}, {"chat", "B"}, {"coding", "C"}, {"research", "D"}, {"deepseek", "E"}}};
        QCOMPARE(prompts.instructions({}), "A\n\nB");
        // With coding set, the coding section takes the place of the chat section; the others are
        // added to it.
        QCOMPARE(prompts.instructions({.coding = true, .search = true, .deepSeek = true}), "A\n\nC\n\nD\n\nE");
        QCOMPARE(PromptSet().instructions({}), "");
    }

    void buildsInWhatCouldBePublished()
    {
        const PromptSet &builtIn = PromptSet::builtIn();
        QJsonObject sections;
        for (const QString &name : builtIn.sections.keys())
            sections[name] = builtIn.sections[name];
        // Sends the built-in sections through the same checks as a release, so a built-in text
        // that breaks a rule for published ones fails here.
        const QByteArray published = m_publisher.publish(Publisher::payload(2, m_now, {{"sections", sections}}));
        const auto release = PromptRelease::read(published, m_publisher.publicKey(), m_now);
        QVERIFY(release);
        QCOMPARE(release->prompts, builtIn);
    }
};

QTEST_GUILESS_MAIN(PromptCatalogTest)
#include "PromptCatalogTest.moc"
