#include "platform/DesktopPrograms.h"
#include "base/Timing.h"
#include "tests/resultOf.h"
#include "tests/TestFolder.h"

using namespace std::chrono_literals;

/// The desktop's openers are scripts here, which write down what they were given.
class DesktopProgramsTest : public QObject
{
    Q_OBJECT

private:
    void install(const QString &opener, const QByteArray &script)
    {
        const QString file = m_folder->write(opener, "#!/bin/sh\ncd \"${0%/*}\"\n" + script);
        QFile::setPermissions(file, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    QByteArray given() const { return m_folder->read("given"); }
    static QString failureOf(Task<> task) { return problemOf(within(20s, std::move(task))); }

    const QByteArray m_searchPath = qgetenv("PATH");
    std::optional<TestFolder> m_folder;

private slots:
    void init()
    {
        m_folder.emplace();
        qputenv("PATH", m_folder->path().toUtf8() + ':' + m_searchPath);
        install("xdg-open", "printf '[%s]' \"$@\" >given");
        install("xdg-email", "printf '[%s]' \"$@\" >given");
    }

    void opensOnlyWebLinks_data()
    {
        QTest::addColumn<QString>("link");
        QTest::addColumn<QByteArray>("opened");
        QTest::newRow("web") << "HTTPS://example.org/a b?c=1#d" << QByteArray("[https://example.org/a%20b?c=1#d]");
        QTest::newRow("file") << "file:///usr/bin/id" << QByteArray();
        QTest::newRow("path") << "/usr/bin/id" << QByteArray();
        QTest::newRow("option") << "--manual" << QByteArray();
        QTest::newRow("script") << "javascript://example.org/%0aalert(1)" << QByteArray();
        QTest::newRow("no host") << "http:/usr/bin/id" << QByteArray();
    }
    void opensOnlyWebLinks()
    {
        QFETCH(QString, link);
        QFETCH(QByteArray, opened);
        QCOMPARE(failureOf(DesktopPrograms::openLink(link)).isEmpty(), !opened.isEmpty());
        QCOMPARE(given(), opened);
    }

    void saysWhenNothingWasOpened()
    {
        install("xdg-open", "exit 3");
        QCOMPARE(failureOf(DesktopPrograms::openLink(QUrl("https://example.org"))), "Couldn’t open the link");
    }

    void theBrowserIsNotToldTheBackendsAddress()
    {
        qputenv("BRINDLARK_BACKEND", "https://127.0.0.1/secret");
        install("xdg-open", "printf '[%s]' \"$BRINDLARK_BACKEND\" >given");
        resultOf(DesktopPrograms::openLink(QUrl("https://example.org")));
        QTRY_COMPARE(given(), "[]");
    }

    void theBrowserOutlivesTheTask()
    {
        install("xdg-open", "echo >began; while [ ! -e go ]; do sleep 0.05; done; echo page; printf alive >given");
        {
            struct Nobody final : ProblemListener
            {
                void hear(const Problem &) override {}
            } nobody;
            Scope work(nobody);
            work.start(DesktopPrograms::openLink(QUrl("https://example.org")));
            QTRY_VERIFY(QFile::exists(m_folder->path("began")));
        }
        m_folder->write("go");
        QTRY_COMPARE(given(), "alive");
    }

    void opensNoFileInPlaceOfAFolder()
    {
        QCOMPARE(
            failureOf(DesktopPrograms::openFolder(m_folder->write("owls.desktop"))), "The folder no longer exists");
        QCOMPARE(given(), "");
    }

    void withoutAFileManagerOnTheBusTheParentOpens()
    {
        QCOMPARE(failureOf(DesktopPrograms::reveal(m_folder->write("my owls/barn.txt"))), "");
        QCOMPARE(given(), "[file://" + m_folder->path().toUtf8() + "/my%20owls]");
    }

    void anEmailTakesItsTextAsItStands()
    {
        QCOMPARE(failureOf(DesktopPrograms::writeEmail("Owls&cc=é", "--attach $HOME\nC:\\code")), "");
        QCOMPARE(given(), "[mailto:?subject=Owls%26cc%3D%C3%A9&body=--attach%20%24HOME%0D%0AC%3A%5Ccode]");
    }

    void saysWhenATextIsTooLongForAnEmail()
    {
        QCOMPARE(failureOf(DesktopPrograms::writeEmail("Owls", QString(42'000, ' '))), "");
        QCOMPARE(failureOf(DesktopPrograms::writeEmail("Owls", QString(44'000, ' '))),
            "Too long for an email. Save it as a file instead.");
    }
};

QTEST_GUILESS_MAIN(DesktopProgramsTest)
#include "DesktopProgramsTest.moc"
