#include "platform/Crypto.h"

#include <QTest>

static QByteArray hex(const char *text)
{
    return QByteArray::fromHex(text);
}

// The expected values are those that the standards publish.
class CryptoTest : public QObject
{
    Q_OBJECT

private slots:
    void agreesWithTheStandards()
    {
        QCOMPARE(Crypto::sha256("abc").toHex(), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
        QCOMPARE(Crypto::sha256({}).toHex(), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
        QCOMPARE(Crypto::hmacSha256("Jefe", "what do ya want for nothing?").toHex(),
            "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
    }

    void knowsASignature()
    {
        const QByteArray key = hex("3d4017c3e843895a92b70aa74d1b7ebc9c982ccf2ec4968cc0cd55f12af4660c");
        const QByteArray signature = hex("92a009a9f0d4cab8720e820b5f642540a2b27b5416503f8fb3762223ebdb69da"
                                         "085ac1e43e15996e458f3613d0f11d8c387b2eaeb4302aeeb00d291612bb0c00");
        QVERIFY(Crypto::hasSigned(key, "\x72", signature));
        QVERIFY(!Crypto::hasSigned(key, "\x73", signature));
        QVERIFY(!Crypto::hasSigned(key, "\x72", signature.chopped(1)));
        QVERIFY(!Crypto::hasSigned(key.chopped(1), "\x72", signature));
        QVERIFY(!Crypto::hasSigned({}, {}, {}));
    }

    void opensOnlyWhatWasSealedWithTheKey()
    {
        const QByteArray key(32, '\0');
        const QByteArray published = hex("000000000000000000000000"
                                         "cea7403d4d606b6e074ec5d3baf39d18"
                                         "d0d1c8a799996bf0265b98b5d48ab919");
        QCOMPARE(Crypto::open(published, key), QByteArray(16, '\0'));

        for (const QByteArray &plain : {QByteArray(), QByteArray("x"), QByteArray(3'000'000, 'y')}) {
            QByteArray sealed = Crypto::seal(plain, key);
            QCOMPARE(sealed.size(), plain.size() + 28);
            QVERIFY(Crypto::open(sealed, key) == plain);
            QVERIFY(sealed != Crypto::seal(plain, key));
            QVERIFY(!Crypto::open(sealed, QByteArray(32, '\1')));
            QVERIFY(!Crypto::open(sealed.chopped(1), key));
            sealed[sealed.size() / 2] = char(sealed[sealed.size() / 2] ^ 1);
            QVERIFY(!Crypto::open(sealed, key));
        }
        QVERIFY(!Crypto::open("short", key));
    }
};

QTEST_GUILESS_MAIN(CryptoTest)
#include "CryptoTest.moc"
