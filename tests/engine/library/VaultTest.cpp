#include "base/Problem.h"
#include "engine/library/LibraryWriter.h"
#include "tests/engine/library/SampleLibrary.h"
#include "tests/FakeKeyStore.h"

#include <QDir>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>

#include <csignal>
#include <sys/resource.h>

static const QByteArray key(32, 'k');

// Every chat tells the number of the save, so a mixture of two saves would show.
static Library numbered(int number)
{
    Library library;
    for (int i = 0; i < 10; ++i)
        library.threads.append({.lines = {{.text = QString::number(number)}, {.text = QString(2000, 'x')}}});
    library.conversations = {{.lines = {{.text = QString::number(number)}}}};
    return library;
}

static QByteArray bytesOf(const QString &file)
{
    QFile opened(file);
    return opened.open(QFile::ReadOnly) ? opened.readAll() : "no file";
}

static void write(const QString &file, const QByteArray &bytes)
{
    QDir().mkpath(QFileInfo(file).path());
    QFile opened(file);
    QVERIFY(opened.open(QFile::WriteOnly));
    opened.write(bytes);
}

class VaultTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_data = std::make_unique<QTemporaryDir>();
        qputenv("XDG_DATA_HOME", m_data->path().toUtf8());
    }

    void beginsWithAKeyAndNoFile()
    {
        FakeKeyStore keys;
        const Vault vault = Vault::open(keys);
        QCOMPARE(vault.file, m_data->filePath("Brindlark Mac/library.sealed"));
        QCOMPARE(keys.stored, vault.key);
        QCOMPARE(vault.key.size(), 32);
        QVERIFY(!QFile::exists(vault.file));
        QCOMPARE(vault.load(), Library());
        QCOMPARE(Vault::open(keys).key, vault.key);
        QCOMPARE(QFile::permissions(m_data->filePath("Brindlark Mac")) & 0x77, QFile::Permissions());
    }

    void usesTheFormerFolderWhileItHoldsTheFile()
    {
        FakeKeyStore keys;
        keys.stored = key;
        write(m_data->filePath("Brindlark Mac/library.sealed"), {});
        write(m_data->filePath("Morvikhub Mac/library.sealed"), {});
        QCOMPARE(Vault::open(keys).file, m_data->filePath("Morvikhub Mac/library.sealed"));
    }

    void beginsNothingWhileItsDiskIsAway()
    {
        QVERIFY(QFile::link(m_data->filePath("disk"), m_data->filePath("Brindlark Mac")));
        FakeKeyStore keys;
        QVERIFY_EXCEPTION_THROWN(Vault::open(keys), Problem);
        QVERIFY(!keys.stored);
        QVERIFY(QDir(m_data->path()).mkdir("disk"));
        QVERIFY(LibraryWriter(Vault::open(keys)).save(numbered(1)));
    }

    void leavesAFileThatHasComeLate()
    {
        FakeKeyStore keys;
        const Vault vault = Vault::open(keys);
        LibraryWriter writer(vault);
        write(vault.file, "a copy");
        QVERIFY(!writer.save(numbered(1)));
        QVERIFY(!writer.save(numbered(1)));
        QCOMPARE(bytesOf(vault.file), "a copy");
        QVERIFY(QFile::remove(vault.file));
        QVERIFY(writer.save(numbered(1)));
        QVERIFY(writer.save(numbered(2)));
    }

    void leavesACopyThatWasPutBackMeanwhile()
    {
        const Vault vault{m_data->filePath("library.sealed"), key};
        QVERIFY(LibraryWriter(vault).save(numbered(1)));
        const QByteArray copy = bytesOf(vault.file);
        QVERIFY(LibraryWriter(vault).save(numbered(2)));

        LibraryWriter writer(vault);
        for (int number = 3; number < 5; ++number) {
            write(vault.file, copy);
            QVERIFY(!writer.save(numbered(number)));
            QCOMPARE(bytesOf(vault.file), copy);
            QVERIFY(QFile::remove(vault.file));
            QVERIFY(writer.save(numbered(number)));
            QVERIFY(writer.save(numbered(number)));
        }
    }

    void savesWhatWasChanged()
    {
        const Vault vault{m_data->filePath("library.sealed"), key};
        Library library = numbered(1);
        LibraryWriter writer(vault);
        QVERIFY(writer.save(library));
        QVERIFY(vault.load() == library);
        const QByteArray first = bytesOf(vault.file);
        library.threads[3].lines[1].text += "more";
        library.threads.removeAt(7);
        library.conversations.append({.lines = {{.text = "new"}}});
        library.projectNames["/a"] = "b";
        QVERIFY(writer.save(library));
        QVERIFY(vault.load() == library);
        library.threads.clear();
        QVERIFY(writer.save(library));
        QVERIFY(vault.load() == library);
        QCOMPARE(QDir(m_data->path()).entryList(QDir::Files), QStringList("library.sealed"));
    }

    void tellsThatTheDiskRefuses()
    {
        const Vault vault{m_data->filePath("no folder/library.sealed"), key};
        LibraryWriter writer(vault);
        QStringList problems;
        connect(&writer, &LibraryWriter::failed, this, [&](const QString &problem) { problems.append(problem); });
        QVERIFY(!writer.save({}));
        QTRY_COMPARE(problems, QStringList("Couldn't save history. No such file or directory"));
        QVERIFY(QDir(m_data->path()).mkdir("no folder"));
        QVERIFY(writer.save({}));
    }

    void aFullDiskKeepsTheOldStateAndNothingElse()
    {
        const Vault vault{m_data->filePath("library.sealed"), key};
        LibraryWriter writer(vault);
        QStringList problems;
        connect(&writer, &LibraryWriter::failed, this, [&](const QString &problem) { problems.append(problem); });
        QVERIFY(writer.save(numbered(1)));
        // No file can have more bytes for a moment.
        signal(SIGXFSZ, SIG_IGN);
        rlimit usual;
        QCOMPARE(getrlimit(RLIMIT_FSIZE, &usual), 0);
        const rlimit full{20'000, usual.rlim_max};
        QCOMPARE(setrlimit(RLIMIT_FSIZE, &full), 0);
        const bool isSaved = writer.save(numbered(2));
        setrlimit(RLIMIT_FSIZE, &usual);
        QVERIFY(!isSaved);
        QTRY_COMPARE(problems, QStringList("Couldn't save history. File too large"));
        QVERIFY(vault.load().conversations.first().lines.first().text == "1");
        QCOMPARE(QDir(m_data->path()).entryList(QDir::Files), QStringList("library.sealed"));
        QVERIFY(writer.save(numbered(2)));
    }

    void leavesWhatItCannotOpen_data()
    {
        QTest::addColumn<std::optional<QByteArray>>("stored");
        QTest::addColumn<bool>("isLocked");
        QTest::addColumn<int>("changedByte");
        QTest::addColumn<QString>("problem");
        using Key = std::optional<QByteArray>;
        const QString unlock = "Unlock your keyring to access Brindlark.";
        const QString unreadable = "Couldn't open history. The file was left unchanged.";
        QTest::newRow("locked keyring") << Key(key) << true << -1 << unlock;
        QTest::newRow("missing key") << Key() << false << -1 << unlock;
        QTest::newRow("key of a wrong length") << Key("short") << false << -1 << unlock;
        QTest::newRow("another key") << Key(QByteArray(32, 'l')) << false << -1 << unreadable;
        QTest::newRow("changed byte") << Key(key) << false << 5000 << unreadable;
        QTest::newRow("changed nonce") << Key(key) << false << 0 << unreadable;
    }
    void leavesWhatItCannotOpen()
    {
        QFETCH(std::optional<QByteArray>, stored);
        QFETCH(bool, isLocked);
        QFETCH(int, changedByte);
        QFETCH(QString, problem);
        const QString file = m_data->filePath("Brindlark Mac/library.sealed");
        QVERIFY(QDir(m_data->path()).mkdir("Brindlark Mac"));
        QVERIFY(LibraryWriter({file, key}).save(numbered(1)));
        QByteArray bytes = bytesOf(file);
        if (changedByte >= 0)
            bytes[changedByte] = char(bytes[changedByte] ^ 1);
        write(file, bytes);

        FakeKeyStore keys;
        keys.stored = stored;
        keys.isLocked = isLocked;
        try {
            Vault::open(keys).load();
            QFAIL("It was opened.");
        } catch (const Problem &caught) {
            QCOMPARE(caught.sentence(), problem);
        }
        QCOMPARE(bytesOf(file), bytes);
        QCOMPARE(keys.stored, stored);
    }

    void followsALinkToAnotherDisk()
    {
        const Vault vault{m_data->filePath("library.sealed"), key};
        QVERIFY(QFile::link(m_data->filePath("disk/library.sealed"), vault.file));
        QVERIFY_EXCEPTION_THROWN(vault.load(), Problem);

        QVERIFY(QDir(m_data->path()).mkdir("disk"));
        write(m_data->filePath("disk/library.sealed"), {});
        QVERIFY(LibraryWriter(vault).save(numbered(1)));
        QVERIFY(QFileInfo(vault.file).isSymLink());
        QCOMPARE(vault.load().threads.size(), 10);
    }

    void holdsTheOldOrTheNewStateWheneverItIsKilled()
    {
        const Vault vault{m_data->filePath("library.sealed"), key};
        int last = 0;
        for (int kill = 0; kill < 30; ++kill) {
            QProcess program;
            program.start(QCoreApplication::applicationFilePath(), {"save", vault.file, QString::number(last)});
            QVERIFY(program.waitForStarted());
            // The first number says that the saves have begun.
            QVERIFY(program.waitForReadyRead());
            QTest::qWait(7 * kill % 60);
            program.kill();
            QVERIFY(program.waitForFinished());

            const int reported = program.readAllStandardOutput().trimmed().split('\n').last().toInt();
            const Library library = vault.load();
            const int number = QString(library.conversations.first().lines.first().text).toInt();
            for (const ThreadInfo &chat : library.threads)
                QCOMPARE(QString(chat.lines.first().text).toInt(), number);
            QVERIFY2(number == reported || number == reported + 1, "A save was lost that had been reported.");
            last = number;
        }
    }

    // When this fails, the users' own files can't be read any more either. Mend the program, not the file.
    void opensTheFirstFileForEver()
    {
        const QString folder = QFINDTESTDATA("fixtures");
        const Vault vault{folder + "/library.sealed", QByteArray::fromBase64(bytesOf(folder + "/library.key"))};
        QVERIFY(vault.load() == sampleLibrary());
    }

private:
    std::unique_ptr<QTemporaryDir> m_data;
};

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.value(1) != "save") {
        VaultTest test;
        return QTest::qExec(&test, argc, argv);
    }
    LibraryWriter writer({arguments[2], key});
    for (int number = arguments[3].toInt() + 1;; ++number) {
        if (!writer.save(numbered(number)))
            return 1;
        printf("%d\n", number);
        fflush(stdout);
    }
}
#include "VaultTest.moc"
