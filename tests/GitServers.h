#pragma once

#include "tests/TestRepository.h"

#include <QTcpSocket>
#include <QTest>

#include <unistd.h>

/// Serves the bare repositories below a home over HTTPS, to the user "ada" with the password "right". Git trusts it.
class HttpsGitServer
{
public:
    explicit HttpsGitServer(const GitHome &home)
    {
        m_server.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_server.start("node", {QT_TESTCASE_SOURCEDIR "/engine/git/httpsServer.mjs", home.path()});
        m_server.waitForReadyRead();
        m_port = m_server.readLine().trimmed();
        home.write(".gitconfig", home.read(".gitconfig") + "[http]\nsslCAInfo = " + home.path("server.pem").toUtf8() +
                                     "\n[credential]\nhelper = store\n");
    }
    ~HttpsGitServer()
    {
        m_server.kill();
        m_server.waitForFinished();
    }

    QString address(const QString &login = {}) const { return "https://" + login + "127.0.0.1:" + m_port; }

private:
    QProcess m_server;
    QString m_port;
};

/// Makes "git@github.com:owner/r.git" the repository owner/r.git below a home, over real SSH on the loopback.
///
/// ssh finds its settings through the account, not through HOME. So while this lives, the programs that the test starts
/// know one account only: "git", with our own user number and that home.
class SshGitServer
{
public:
    explicit SshGitServer(const GitHome &home)
    {
        m_port.bind(QHostAddress::LocalHost, 0, QAbstractSocket::ReuseAddressHint);
        const quint16 port = m_port.localPort();

        const QString user = QString("git:x:%1:%2::%3:/bin/sh\n").arg(getuid()).arg(getgid()).arg(home.path());
        qputenv("NSS_WRAPPER_PASSWD", home.write("passwd", user.toUtf8()).toUtf8());
        qputenv("NSS_WRAPPER_GROUP", home.write("group", "git:x:" + QByteArray::number(getgid()) + ":\n").toUtf8());
        qputenv("LD_PRELOAD", "libnss_wrapper.so");
        TestRepository().sh(QString(R"sh(cd; mkdir -m 700 .ssh
            ssh-keygen -q -t ed25519 -N '' -f .ssh/id_ed25519; cp .ssh/id_ed25519.pub .ssh/authorized_keys
            echo "[127.0.0.1]:%1 $(dropbearkey -t ed25519 -f host.key | grep ^ssh-)" > .ssh/known_hosts
            printf 'Host github.com\nHostName 127.0.0.1\nPort %1\n' > .ssh/config; chmod -R go= .ssh)sh")
                .arg(port));

        m_server.start("/usr/sbin/dropbear", {"-F", "-E", "-s", "-r", home.path("host.key"), "-P", home.path("ssh.pid"),
                                                 "-p", "127.0.0.1:" + QString::number(port)});
        const auto listens = [port] {
            QTcpSocket probe;
            probe.connectToHost(QHostAddress::LocalHost, port);
            return probe.waitForConnected();
        };
        if (!QTest::qWaitFor(listens, 30000))
            qFatal("dropbear does not listen: %s", m_server.readAllStandardError().constData());
    }
    ~SshGitServer()
    {
        stop();
        for (const char *name : {"LD_PRELOAD", "NSS_WRAPPER_PASSWD", "NSS_WRAPPER_GROUP"})
            qunsetenv(name);
    }

    void stop()
    {
        m_server.kill();
        m_server.waitForFinished();
    }

private:
    // Until dropbear listens there, nobody else is given it.
    QTcpSocket m_port;
    QProcess m_server;
};
