/*
 * Runs the updater against a local UpdateSource through the real network code and checks what it
 * offers, downloads, keeps and reports. init() gives each row a newly published version 1.10 for a
 * computer with 1.9. A test then alters settings, feed or answers and calls fetch(), which turns
 * success and failure alike into one string to compare. Each fetch() makes a new Updater, so what
 * carries over from one call to the next is in the files of the source.
 */
#include "platform/NetworkHttp.h"
#include "tests/engine/updates/UpdateSource.h"
#include "tests/resultOf.h"

using namespace std::chrono_literals;

/// The real network, with less patience for a download.
class ImpatientHttp final : public Http
{
public:
    Task<HttpReply> send(HttpRequest request) override
    {
        // Only a request with a receiver gets the limit. Others, such as those without a body to
        // stream, keep their own.
        if (request.receiver)
            request.limit = limit;
        return m_network.send(std::move(request));
    }

    std::chrono::milliseconds limit = 30s;

private:
    NetworkHttp m_network;
};

class UpdaterTest : public QObject
{
    Q_OBJECT

private:
    ImpatientHttp http;
    std::unique_ptr<UpdateSource> source;

    /// What a start of the program does. Gives the version that is ready then, or what went wrong.
    QString fetch()
    {
        try {
            const std::unique_ptr<Updater> updater = Updater::create(http, source->files);
            const std::optional<Update> update = resultOf(updater->check());
            if (update && !update->isDownloaded())
                resultOf(updater->download(*update));
            return update ? update->release.version : "none";
        } catch (const Problem &problem) {
            return problem.sentence();
        }
    }

    const QString unverified = "Unable to verify this update";

private slots:
    // Runs before each row but after the _data slot, so an UpdateSource made there has its cache
    // setting replaced here. The limit is reset because a test may have shortened it.
    void init()
    {
        http.limit = 30s;
        source = std::make_unique<UpdateSource>();
        source->publish();
    }

    void refusesUnusableSettings_data()
    {
        QTest::addColumn<QJsonObject>("changes");
        // The host begins like the loopback address without being it, so comparing beginnings
        // would not be enough to refuse it.
        QTest::newRow("http elsewhere") << QJsonObject{{"feed", "http://127.0.0.1.invalid/feed.json"}};
        QTest::newRow("a file") << QJsonObject{{"feed", "file:///tmp/feed.json"}};
        // Parses as a URL with a scheme and a path, but without a host.
        QTest::newRow("no host") << QJsonObject{{"feed", "https:feed.json"}};
        // Valid Base64, but just three bytes long.
        QTest::newRow("short key") << QJsonObject{{"key", "AAAA"}};
        QTest::newRow("no Base64") << QJsonObject{{"key", "?"}};
    }
    void refusesUnusableSettings()
    {
        QFETCH(QJsonObject, changes);
        source->changeSettings(changes);
        QCOMPARE(fetch(), "Updates are not set up correctly.");
    }

    // These feeds are all properly signed, so a refusal comes from what they say.
    void downloadsOnlyANewerVersionForThisComputer_data()
    {
        QTest::addColumn<QJsonObject>("changes");
        QTest::addColumn<QString>("outcome");
        QTest::newRow("the same") << QJsonObject{{"version", "1.9"}} << "none";
        QTest::newRow("older") << QJsonObject{{"version", "1.8.20"}} << "none";
        QTest::newRow("another package") << QJsonObject{{"package", "other"}} << unverified;
        // Newer than 1.9, but the part after "+deb" names another Debian release, which has a
        // message of its own.
        QTest::newRow("another Debian") << QJsonObject{{"version", "2+deb1"}} << "The new version is for Debian 1.";
        QTest::newRow("another architecture") << QJsonObject{{"architecture", "arm64"}} << unverified;
        QTest::newRow("no file") << QJsonObject{{"file", QJsonValue::Null}} << unverified;
        // Resolved against the feed's address this would lead to another host, though the file
        // name is the usual one.
        QTest::newRow("not beside the feed") << QJsonObject{{"file", "//127.0.0.2/brindlark.deb"}} << unverified;
        QTest::newRow("malformed") << QJsonObject{{"size", "large"}} << unverified;
    }
    void downloadsOnlyANewerVersionForThisComputer()
    {
        QFETCH(QJsonObject, changes);
        QFETCH(QString, outcome);
        source->publish(changes);
        QCOMPARE(fetch(), outcome);
        // The one request is for the feed, so the package was not even asked for.
        QCOMPARE(source->server.requests.size(), 1);
    }

    void keepsNothingThatIsNotAsSigned_data()
    {
        QTest::addColumn<QByteArray>("path");
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QString>("outcome");
        // Lends its bytes and its signature. Its package equals that of the source under test,
        // 300,000 times "p", so each altered package below differs from the signed one in just the
        // way its row says.
        const UpdateSource other;
        const QByteArray feed = UpdateSource::feedPath, package = UpdateSource::packagePath;
        const auto whole = UpdateSource::whole;
        QTest::newRow("another key") << feed << whole(other.publisher.publish(other.payload())) << unverified;
        QTest::newRow("a page for a feed") << feed << whole("<html>") << unverified;
        QTest::newRow("no feed") << feed << other.server.answer << "Couldn’t check for updates.";
        QTest::newRow("no package") << package << other.server.answer << "Couldn’t download the update.";
        // The length stays the same, so the size cannot give it away and the hash has to.
        QTest::newRow("one changed byte")
            << package << whole(QByteArray(other.package).replace(7, 1, "q")) << unverified;
        QTest::newRow("longer") << package << whole(other.package + 'p') << unverified;
        QTest::newRow("shorter") << package << whole(other.package.chopped(1)) << unverified;
        // The header still announces 300,000 bytes, but the last 150,000 are cut off, so the
        // connection ends too early.
        QTest::newRow("cut in half") << package << whole(other.package).chopped(150'000)
                                     << "127.0.0.1 did not answer. Check your connection and try again.";
    }
    void keepsNothingThatIsNotAsSigned()
    {
        QFETCH(QByteArray, path);
        QFETCH(QByteArray, answer);
        QFETCH(QString, outcome);
        source->server.answersByPath[path] = answer;
        QCOMPARE(fetch(), outcome);
        // Neither the package nor the feed may stay behind after a failure.
        QCOMPARE(source->cached(), QStringList());
    }

    void givesUpOnAServerThatFallsSilent()
    {
        http.limit = 300ms;
        // With the connection left open and half the package missing, nothing but the limit of 300
        // ms ends the wait.
        source->server.closes = false;
        source->server.answersByPath[UpdateSource::packagePath].chop(150'000);
        QVERIFY(fetch().startsWith("127.0.0.1 did not answer."));
        QCOMPARE(source->cached(), QStringList());
    }

    void saysWhenTheDiskRefuses()
    {
        // A file stands where the cache folder should be, so no folder can be made inside it.
        source->folder.write("cache");
        QVERIFY(fetch().startsWith("Couldn’t save the update: "));
    }

    void sendsNothingAboutTheUser()
    {
        QCOMPARE(fetch(), "1.10");
        for (const QByteArray &request : source->server.requests) {
            // Qt would otherwise send the language of the system. Header names are compared in
            // lower case because their case carries no meaning.
            QVERIFY(request.toLower().contains("\r\naccept-language: *\r\n"));
            QVERIFY(!request.contains("1.9") && !request.contains("Linux"));
        }
    }

    // Follows one cache through its life: filled, reused, replaced, repaired and emptied.
    void keepsOnePackageUntilItsVersionRuns()
    {
        QCOMPARE(fetch(), "1.10");
        QCOMPARE(fetch(), "1.10");
        // Even the feed now gives 404, yet the version is still ready, from the cache.
        source->server.answersByPath.clear();
        QCOMPARE(fetch(), "1.10");
        QCOMPARE(source->downloadCount(), 1);

        // Carries this computer's own Debian release, so that it is not turned down as meant for
        // another.
        const QString next = "2+deb" + QSysInfo::productVersion();
        source->package = "the next";
        source->publish({{"version", next}});
        QCOMPARE(fetch(), next);
        QCOMPARE(source->cached(), (QStringList{"brindlark.deb", "feed.json"}));

        // As long as "the next", so only a look at the content shows the difference. The file is
        // then downloaded again.
        source->folder.write("cache/Brindlark/updates/brindlark.deb", "the nest");
        QCOMPARE(fetch(), next);
        QCOMPARE(source->folder.read("cache/Brindlark/updates/brindlark.deb"), "the next");

        // The cached version is now the running one, so its files go. They no longer cover for the
        // missing feed, and the failed check does not keep them from being removed.
        source->changeSettings({{"version", next}});
        source->server.answersByPath.clear();
        QCOMPARE(fetch(), "Couldn’t check for updates.");
        QCOMPARE(source->cached(), QStringList());
    }

    void dropsAWithdrawnVersion()
    {
        QCOMPARE(fetch(), "1.10");
        // The feed falls back to the installed version, so the package that was ready is no longer
        // offered and is deleted.
        source->publish({{"version", "1.9"}});
        QCOMPARE(fetch(), "none");
        QCOMPARE(source->cached(), QStringList());
    }
};

QTEST_GUILESS_MAIN(UpdaterTest)
#include "UpdaterTest.moc"
