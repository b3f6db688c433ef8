/*
 * Checks the sponsor banner from the choice of a topic to the finished thumbnail. Most slots work
 * in pairs: Qt Test runs the slot with the _data suffix first, then calls its partner once for
 * each row. Requests are only built and compared, while thumbnails are really fetched, from a
 * local HTTPS server started anew for each row. The tables state refusals as plain values, such as
 * an empty topic or a size of zero, which the partner slot compares with an empty result.
 */
#include "engine/backend/Backend.h"
#include "engine/sponsor/BannerCreative.h"
#include "engine/sponsor/GravityBanner.h"
#include "platform/Settings.h"
#include "tests/HttpsServer.h"
#include "tests/resultOf.h"
#include "tests/TableHttp.h"
#include "tests/TestFolder.h"

#include <QBuffer>
#include <QImage>
#include <QJsonDocument>

// Lets the tables write JSON with backticks as quotes, so a backtick can't itself occur in their
// data. The text is taken by value because replace changes it in place.
static QByteArray json(QByteArray text)
{
    return text.replace('`', '"');
}

// Encodes a plain red picture in memory. The save opens the buffer itself. Where Qt has no writer
// for a format, no bytes come out, so the webp row depends on that image plugin.
static QByteArray picture(const char *format, QSize size)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::red);
    QBuffer bytes;
    image.save(&bytes, format);
    return bytes.data();
}

class BannerTest : public QObject
{
    Q_OBJECT

private slots:
    void findsTheTopic_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("topic");
        QTest::newRow("no words") << "12, 3!"
                                  << "software";
        // This text and the next hold words of two topics. The row's name tells which one must
        // win, wherever the words stand in the sentence.
        QTest::newRow("deployment before testing") << "Deploy the fix for this crash to Vercel"
                                                   << "deployment";
        QTest::newRow("git before testing") << "Fix the crash on my GitHub branch"
                                            << "git";
        QTest::newRow("design before web") << "Make the React UI/UX nicer"
                                           << "design";
        QTest::newRow("a digit ends a word") << "HTML5"
                                             << "web";
        QTest::newRow("so does an emoji") << "🦉postgres❤️"
                                          << "database";
        // Letters beyond ASCII continue a word too, even one that takes two UTF-16 units as at the
        // end here. None of these words is a keyword as a whole, so the general topic is left.
        QTest::newRow("whole words only") << "Deploying passwords, ägit and git𝒜"
                                          << "software";
        QTest::newRow("the end of a long word") << "ppppppppdeployment pppppppppppppgit"
                                                << "software";
        // The combining accent turns the t of the first word into another letter, so that word no
        // longer counts. After the digit 1 the accent belongs to the digit, so "ios" still begins
        // a word of its own.
        QTest::newRow("an accent belongs to its letter") << "git\u0301 1\u0301ios"
                                                         << "mobile";
        // An empty topic means that classify returns nothing at all, unlike "software", the answer
        // for a text without keywords.
        QTest::newRow("the veto wins") << "A mobile app for my therapy practice"
                                       << "";
        // The underscore separates words, so the last three letters stand alone and count in any
        // case.
        QTest::newRow("in capitals, at the end") << "Deploy my_SSN"
                                                 << "";
    }
    void findsTheTopic()
    {
        QFETCH(QString, text);
        const std::optional<SponsorTopic> found = classify(text);
        QTEST(QString(found ? textOf(*found) : ""), "topic");
    }

    void picksTheFirstUsableCreative_data()
    {
        QTest::addColumn<QByteArray>("members");
        QTest::addColumn<bool>("isUsable");
        const auto row = [](const char *name, const QByteArray &members, bool isUsable) {
            QTest::newRow(name) << json(members) << isUsable;
        };
        // The first value ends in a comma and needs a member after it; the second is the smallest
        // usable creative. The bare | in the query must not make the address unusable.
        const QByteArray link = "`clickUrl`: `https://a.invalid/?x=1|2`, ", whole = link + "`title`: `A`";
        row("a title alone", whole, true);
        row("a brand alone, and null", link + "`brandName`: `A`, `adText`: null", true);
        row("for our place", whole + ", `placement_id`: `mac-chat-working`, `placement`: `bottom_page`", true);
        row("for another place", whole + ", `placement`: `top`", false);
        row("a number for the place", whole + ", `placement_id`: 1", false);
        row("null for the place", whole + ", `placement`: null", false);
        // One optional member of the wrong type spoils the whole creative, whereas null for adText
        // above does no harm.
        row("a wrong type", whole + ", `favicon`: 1", false);
        // The doubled backslash reaches the decoder as a JSON escape, so the title is a space and
        // a line break. White space alone is no text to show.
        row("blank", link + "`title`: ` \\n`, `adText`: ``", false);
        row("seen", whole + ", `impUrl`: `https://a.invalid/seen`", false);
        row("no address", "`title`: `A`", false);
        // Refused are other schemes, a user or a password even without the other, and an address
        // without a host. The last one fails for the capitals of its scheme alone.
        for (const char *address : {"http://a.invalid", "file:///etc/passwd", "https://me@a.invalid",
                 "https://:pw@a.invalid", "https:///path", "HTTPS://a.invalid"})
            row(address, "`title`: `A`, `clickUrl`: `" + QByteArray(address) + '`', false);
    }
    void picksTheFirstUsableCreative()
    {
        QFETCH(QByteArray, members);
        QFETCH(bool, isUsable);
        const QSet<QUrl> seen{QUrl("https://a.invalid/seen")};
        QCOMPARE(BannerCreative::decode('{' + members + '}', seen).has_value(), isUsable);
        // The same creative now stands between a number, which must be skipped, and a usable one.
        // If it is usable it wins as the first; otherwise the search must go on to "next".
        const QByteArray list = "[7, {" + members + json("}, {`title`: `next`, `clickUrl`: `https://b.invalid`}]");
        QCOMPARE(BannerCreative::decode(list, seen).value().title == "next", !isUsable);
    }

    void listsEachSafePictureOnce()
    {
        const QString safe = "https://a.invalid/a.png";
        // One address in both roles gives one entry, so the picture isn't fetched twice. Below,
        // the unencrypted address is dropped and the other one stays.
        QCOMPARE((BannerCreative{.brandImage = safe, .favicon = safe}.imageURLs()), QList{QUrl(safe)});
        QCOMPARE((BannerCreative{.brandImage = "http://a.invalid", .favicon = safe}.imageURLs()), QList{QUrl(safe)});
    }

    void asksWithTopicAndTurnAlone()
    {
        TableHttp http;
        const TestFolder folder;
        Settings settings(folder.path("settings.ini"));
        const Backend backend(http, settings, QUrl("https://backend.invalid"));
        // QUuid writes itself in lower case and in braces by default. Both requests must carry the
        // identifier in capitals and without braces, as it stands here.
        const QByteArray turn = "ABCDEF00-0000-4000-8000-000000000001";
        using Headers = QList<std::pair<QByteArray, QByteArray>>;

        const HttpRequest rotating = GravityBanner::request(backend, QUuid(turn), "t", true, SponsorTopic::git);
        // Joining the three parts also proves that the body is empty: with the flag set, topic and
        // turn travel in headers alone. The header lists are compared in order.
        QCOMPARE(rotating.method + rotating.url.toEncoded() + rotating.body, "POSThttps://backend.invalid/mac/banner");
        QCOMPARE(rotating.headers,
            (Headers{{"Authorization", "Bearer t"}, {"X-Morvik-Topic", "git"}, {"X-Morvik-Turn", turn}}));

        const HttpRequest single = GravityBanner::request(backend, QUuid(turn), "t", false, SponsorTopic::git);
        QCOMPARE(single.url.path(), "/ad");
        QCOMPARE(single.headers, (Headers{{"Authorization", "Bearer t"}, {"Content-Type", "application/json"}}));
        // Here the topic appears as a general sentence in place of the user's own words, and the
        // turn serves as session. Both sides are parsed before they are compared, so spacing and
        // the order of members don't matter.
        const QByteArray expected =
            "{`sessionId`: `" + turn +
            "`, `user`: {`id`: `anonymous`}, `consent`: {`gpc`: true}, `supportsSpec`: false,"
            "`messages`: [{`role`: `user`, `content`: `Source control and code collaboration.`}],"
            "`placements`: [{`placement`: `bottom_page`, `placement_id`: `mac-chat-working`, `max_ad_text_chars`: 90}],"
            "`device`: {`os`: `macos`, `device_type`: `desktop`, `ua`: `Brindlark/macOS`}}";
        QCOMPARE(QJsonDocument::fromJson(single.body), QJsonDocument::fromJson(json(expected)));
    }

    void makesThumbnailsOfPicturesOnly_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QSize>("size");
        const QByteArray ok = "200 OK\r\n\r\n", png = picture("png", {400, 200});
        // A QImage without content has the size 0 × 0, while a default QSize is -1 × -1 and would
        // neither match it nor count as null below.
        const QSize none(0, 0);
        QTest::newRow("png") << ok + png << QSize(96, 48);
        // The longer side shrinks to 96. For 400 × 200 that gives 96 × 48; here the width would
        // come to 1 × 96 / 3000, far below one pixel, and must stay at 1. Smaller pictures aren't
        // enlarged.
        QTest::newRow("jpeg") << ok + picture("jpeg", {1, 3'000}) << QSize(1, 96);
        QTest::newRow("webp") << ok + picture("webp", {200, 200}) << QSize(96, 96);
        QTest::newRow("a small icon") << ok + picture("ico", {16, 16}) << QSize(16, 16);
        QTest::newRow("tiff") << ok + picture("tiff", {16, 16}) << none;
        QTest::newRow("svg") << ok + "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>" << none;
        // PNG's signature and size chunk take 33 bytes, so the dimensions can still be read
        // although the picture data breaks off.
        QTest::newRow("damaged") << ok + png.first(60) << none;
        // The picture itself is valid and no Content-Length warns of the zeros behind it, so the
        // limit has to be applied while the answer arrives.
        QTest::newRow("3 MB, unannounced") << ok + png + QByteArray(3'000'000, 0) << none;
        QTest::newRow("a redirect") << "302 Found\r\nLocation: /other\r\n\r\n" + png << none;
    }
    void makesThumbnailsOfPicturesOnly()
    {
        QFETCH(QByteArray, answer);
        QFETCH(QSize, size);
        HttpsServer server("HTTP/1.1 " + answer);
        NetworkHttp http(server.ownCertificate());
        const QList<QUrl> addresses{server.address() + "/brand", server.address() + "/icon"};
        QCOMPARE(QImage::fromData(resultOf(BannerCreative::thumbnail(addresses, http))).size(), size);
        // Both addresses get the same answer. A good first picture must spare the second request,
        // a bad one must lead to it. A redirect that was followed would raise the count above two.
        QCOMPARE(server.requests.size(), size.isNull() ? 2 : 1);
    }
};

QTEST_GUILESS_MAIN(BannerTest)
#include "BannerTest.moc"
