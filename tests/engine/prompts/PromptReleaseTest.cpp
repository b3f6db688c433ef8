/*
 * Tests which prompt releases PromptRelease::read() accepts. The data rows each change some
 * members of a good payload, which Publisher then signs, so a refusal there comes from the content
 * and not from the signature. The other test keeps the content good and instead alters the signed
 * bytes, the signer or the length. All times are counted from a fixed moment, so the limits can be
 * met to the second.
 */
#include "engine/prompts/PromptRelease.h"

#include "tests/engine/prompts/Publisher.h"

#include <QTest>

static constexpr qint64 now = 1'800'000'000;

class PromptReleaseTest : public QObject
{
    Q_OBJECT

    Publisher m_publisher;

    // The payload replaces whole members, so changing one section means handing over all of them:
    // this takes the good ones, sets one and returns them as a single member.
    static QJsonObject withSection(const QString &name, const QString &text)
    {
        QJsonObject sections = QJsonDocument::fromJson(Publisher::payload(3, now))["sections"].toObject();
        sections[name] = text;
        return {{"sections", sections}};
    }

private slots:
    void readsWhatAReleaseMaySay_data()
    {
        QTest::addColumn<QJsonObject>("changed");
        QTest::addColumn<bool>("isRead");
        // Used only to get a full set of sections, from which core is then taken out.
        QJsonObject lacking = withSection("core", "x")["sections"].toObject();
        lacking.remove("core");
        const qint64 day = 86'400;
        QTest::newRow("good") << QJsonObject() << true;
        QTest::newRow("other schema") << QJsonObject{{"schema", 2}} << false;
        // The publisher's clock may run up to 300 seconds ahead of ours; one second more is
        // refused in the next row.
        QTest::newRow("issued just ahead of our clock") << QJsonObject{{"issued", now + 300}} << true;
        QTest::newRow("issued later") << QJsonObject{{"issued", now + 301}} << false;
        // A life of exactly 90 days is still allowed, one second more is not.
        QTest::newRow("longest life") << QJsonObject{{"expires", now + 90 * day}} << true;
        QTest::newRow("too long a life") << QJsonObject{{"expires", now + 90 * day + 1}} << false;
        QTest::newRow("no life") << QJsonObject{{"expires", now}} << false;
        // Reading does not refuse what has expired; it only asks that the times fit each other.
        QTest::newRow("expired") << QJsonObject{{"issued", now - 2 * day}, {"expires", now - day}} << true;
        QTest::newRow("no version") << QJsonObject{{"version", 0}} << false;
        QTest::newRow("added section") << withSection("more", "x") << false;
        QTest::newRow("missing section") << QJsonObject{{"sections", lacking}} << false;
        QTest::newRow("brace") << withSection("core", "a } b") << false;
        QTest::newRow("blank") << withSection("core", " \n") << false;
        // This letter takes two bytes in UTF-8, so 2048 of them make 4096 bytes. The x in the next
        // row makes it 4097.
        QTest::newRow("longest section") << withSection("core", QString(2048, QChar(0xe9))) << true;
        QTest::newRow("longer section") << withSection("core", QString(2048, QChar(0xe9)) + "x") << false;
        // A number in quotes is not converted, even though the text would read as a good version.
        QTest::newRow("number as text") << QJsonObject{{"version", "3"}} << false;
    }
    void readsWhatAReleaseMaySay()
    {
        QFETCH(QJsonObject, changed);
        const QByteArray published = m_publisher.publish(Publisher::payload(3, now, changed));
        QTEST(PromptRelease::read(published, m_publisher.publicKey(), now).has_value(), "isRead");
    }

    void believesOnlyTheOwnerOfTheKey()
    {
        const QByteArray published = m_publisher.publish(Publisher::payload(3, now));
        const auto isRead = [this](const QByteArray &bytes) {
            return PromptRelease::read(bytes, m_publisher.publicKey(), now).has_value();
        };
        QVERIFY(isRead(published));
        // Turns \"core of version 3\" into \"core or version 3\": still good JSON of the same
        // length, but no longer what was signed. The copy is needed because replace() changes the
        // array it is called on.
        QVERIFY(!isRead(QByteArray(published).replace("core of", "core or")));
        // A good payload signed by another publisher, whose key is not the one given to read().
        QVERIFY(!isRead(Publisher().publish(Publisher::payload(3, now))));
        // Spaces at the end do not harm JSON, so it is the length beyond mostBytes that is tested.
        QVERIFY(!isRead(published + QByteArray(PromptRelease::mostBytes, ' ')));
        QVERIFY(!isRead("[]"));
        QVERIFY(!PromptRelease::read(published, {}, now));
    }
};

QTEST_GUILESS_MAIN(PromptReleaseTest)
#include "PromptReleaseTest.moc"
