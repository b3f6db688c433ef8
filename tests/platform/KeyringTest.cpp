#include "platform/Keyring.h"
#include "base/Problem.h"

#include <QCoreApplication>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>

#include <cstdio>

/// Asks the real keyring, in sessions of its own that share what is stored.
class KeyringTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (QStandardPaths::findExecutable("gnome-keyring-daemon").isEmpty())
            QSKIP("gnome-keyring is not installed.");
    }

    void findsTheKeyInKWallet()
    {
        if (QStandardPaths::findExecutable("kwallet-query").isEmpty())
            QSKIP("KWallet is not installed.");
        // KWallet asks nothing, because this wallet has no password.
        const QByteArray copy = "cp -r '" + QFINDTESTDATA("wallet").toUtf8() + "' $XDG_DATA_HOME; ";
        // KWallet would outlive the session.
        const QByteArray quit = "; dbus-send --print-reply --dest=org.kde.kwalletd5 /MainApplication "
                                "org.qtproject.Qt.QCoreApplication.quit >/dev/null";
        QCOMPARE(inSession(copy + m_unlock + "$0 key" + quit, "plasma"), QByteArray(32, 'k'));
    }

    void tellsALockedKeyFromNone()
    {
        QCOMPARE(inSession(m_unlock + "$0 key"), "none");
        QCOMPARE(inSession(m_unlock + "$0 keep; $0 key"), QByteArray(32, 'k'));
        QCOMPARE(inSession(m_unlock + "$0 key"), QByteArray(32, 'k'));
        QCOMPARE(inSession("$0 key"), "refused");
        QCOMPARE(inSession(m_unlock + "$0 key"), QByteArray(32, 'k'));
    }

    void refusesWithoutAnyKeyring()
    {
        QProcess program;
        program.start(QCoreApplication::applicationFilePath(), {"key"});
        QVERIFY(program.waitForFinished());
        QCOMPARE(program.readAllStandardOutput(), "refused");
    }

private:
    const QByteArray m_unlock = "printf test | gnome-keyring-daemon --unlock --components=secrets >/dev/null 2>&1; ";

    QByteArray inSession(const QByteArray &script, const QString &data = "data")
    {
        QProcess session;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.remove("DBUS_SESSION_BUS_ADDRESS");
        environment.insert("XDG_DATA_HOME", m_place.filePath(data));
        environment.insert("XDG_RUNTIME_DIR", m_place.path());
        // Else the leak sanitizer sees only GLib, and not who called it.
        environment.insert("ASAN_OPTIONS", "fast_unwind_on_malloc=0");
        session.setProcessEnvironment(environment);
        session.start("dbus-run-session", {"--", "sh", "-c", script, QCoreApplication::applicationFilePath()});
        return session.waitForFinished() ? session.readAllStandardOutput() : "It did not end.";
    }

    QTemporaryDir m_place;
};

static QByteArray answer(const QString &question)
{
    Keyring keyring;
    try {
        if (question == "key")
            return keyring.key().value_or("none");
        keyring.keep(QByteArray(32, 'k'));
        return {};
    } catch (const Problem &) {
        return "refused";
    }
}

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    if (argc == 2 && (qstrcmp(argv[1], "key") == 0 || qstrcmp(argv[1], "keep") == 0)) {
        std::fputs(answer(argv[1]).constData(), stdout);
        return 0;
    }
    KeyringTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "KeyringTest.moc"
