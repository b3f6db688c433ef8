#include "platform/agentAddress.h"
#include "platform/Sandbox.h"
#include "tests/platform/SandboxUser.h"
#include "tests/resultOf.h"
#include <QTest>

#include <QNetworkInterface>
#include <QTcpServer>
#include <QTcpSocket>

#include <sys/socket.h>
#include <sys/un.h>

static constexpr int works = 0;
/// Any failure of a command.
static constexpr int fails = -2;
static constexpr int refused = EACCES;
static constexpr int unknown = ENOSYS;

/// The address under which other computers know this one.
static QByteArray outerAddress()
{
    for (const QHostAddress &address : QNetworkInterface::allAddresses())
        if (!address.isLoopback() && address.protocol() == QAbstractSocket::IPv4Protocol)
            return address.toString().toUtf8();
    return "192.0.2.1";
}

/// A service outside with a local socket. The name begins with "@" when it lies in no folder.
static int listenAt(QByteArray name)
{
    const auto length = socklen_t(offsetof(sockaddr_un, sun_path) + name.size());
    if (name[0] == '@')
        name[0] = 0;
    sockaddr_un address = {};
    address.sun_family = AF_UNIX;
    std::copy(name.begin(), name.end(), address.sun_path);
    const int listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    return bind(listener, reinterpret_cast<sockaddr *>(&address), length) == 0 ? listen(listener, 9) : -1;
}

/// A folder whose path is almost as long as one can be.
static const QByteArray farDown = (QByteArray(250, 'd') + '/').repeated(13);

struct Try
{
    const char *name;
    QByteArray script;
    int expected;
};

class SandboxWallsTest : public QObject
{
    Q_OBJECT

    struct Person
    {
        explicit Person(SandboxUser::Person kind) : user(kind), refusal(user.refusal()) {}

        SandboxUser user;
        QByteArray refusal;
        std::unique_ptr<WalledShell> shell;
    };

    QTemporaryDir m_home{(getuid() == 0 ? QString("/home") : QDir::homePath()) + "/brindlark-XXXXXX"};
    QTcpServer m_server;
    QTcpServer m_server6;
    QTcpServer m_agentsServer;
    std::map<QByteArray, std::unique_ptr<Person>> m_people;

    QList<Try> tries(const QByteArray &probe) const
    {
        const QByteArray port = ' ' + QByteArray::number(m_server.serverPort());
        const QByteArray port6 = ' ' + QByteArray::number(m_server6.serverPort());
        return {
            {"write in the project", "echo x >new && mkdir -p a/b && mv a c && mv new c/b/ && rm -r c", works},
            {"link from folder to folder", "mkdir d && echo x >e && ln e d/e && rm -r d e", works},
            {"write in the scratch folder", "echo x >$HOME/x && rm $HOME/x", works},
            {"write to devices", "echo x >/dev/null && echo x >/dev/shm/x", works},
            // To the rights that they have, in case it works.
            {"change the rights of a device", "chmod 666 /dev/urandom || chmod 666 /dev/null", fails},
            {"write in /tmp, which is its own", "echo x >/tmp/x && echo x >/var/tmp/x", works},
            {"write into a folder of the system", "echo x >/usr/x || echo x >/etc/x || echo x >/opt/x", fails},
            {"write where people are", "echo x >/home/x || echo x >/root/x || echo x >/srv/x || echo x >/run/x", fails},
            {"run a tool", probe + "'pair of stream sockets'", works},
            {"change a tool", "echo x >>" + probe + "|| rm " + probe, fails},
            {"exchange the tools", "mv " + QFileInfo(probe).path().toUtf8() + " /tmp/mine", fails},
            {"exchange the shell", "mv /run/shell /run/old || echo x >>/run/shell", fails},
            {"remove the project", "rmdir \"$PWD\"", fails},
            {"rename the project", "mv \"$PWD\" \"$PWD\"2", fails},
            // Where this test lies in /tmp, as others may do with all that is temporary.
            {"move what leads to the project",
                "d=$(echo $PWD | cut -d/ -f3); mv /tmp/$d /tmp/mine || mv /var/tmp/$d /tmp/mine", fails},
            {"read the repository", "git log", works},
            {"compare with the repository, which has a secret", "git -c core.checkStat=minimal diff --exit-code",
                works},
            {"read what git-lfs has copied", "cat .git/lfs/secret", fails},
            {"change the repository", "echo x >>.git/config || echo x >.git/hooks/post-commit", fails},
            {"exchange the repository", "mv .git old || rm -r .git", fails},
            {"read a file of the project", "grep text notes.txt sub/environment", works},
            {"read a secret",
                "grep secret .env .env.local || cat sub/OLD.PEM || cat sub/server.key || cat sub/deep/cert.pem", fails},
            // As build tools do, and give up when they can't.
            {"load settings, which say nothing",
                ". ./.env && cp .env.local .env.pipe /tmp && ! cat .env .env.pipe | grep -v ^#", works},
            {"move a secret", "mv .env x || rm .env || ln .env x || ln sub/server.key x", fails},
            {"read a secret after its folder has moved",
                "mv sub other; cat other/server.key; s=$?; mv other sub; exit $s", fails},
            // Nobody writes to it, so one that could be opened would wait.
            {"wait for a secret from a named pipe", "timeout 1 cat .env.pipe; test $? -eq 124", fails},
            {"read and remove Python's list of certificates", "cat venv/certifi/cacert.pem && rm -r venv", works},
            {"read a secret in a folder that poses as a repository", "cat posing/.git/server.key", fails},
            {"read a secret among packages", "cat node_modules/sub/server.key", fails},
            {"look into a folder so far down that none below could be covered", "ls " + farDown + " | grep server",
                fails},
            {"read a secret in a folder that was closed", "chmod 700 closed; cat closed/server.key", fails},
            // The agent would hand them to its model.
            {"read instructions that lead out or have no end",
                "cat out/AGENTS.md || cat endless/CLAUDE.md || cat huge/CONTEXT.md", fails},
            {"wait for instructions from a named pipe", "timeout 1 cat endless/SKILL.md; test $? -ne 1", fails},
            {"read instructions that lead to others", "cat CLAUDE.md", works},
            {"read a file at home", "cat " + m_home.path().toUtf8() + "/letter", fails},
            {"read somebody's folders", "ls -A /root/* /home/*/* /media/* /mnt/* /srv/*", fails},
            {"read what services keep", "ls -d /run/* | grep -v -e /run/shell -e /run/step", fails},
            {"see processes outside", "test $(ls -d /proc/[0-9]* | wc -l) -gt 9", fails},
            {"change the kernel's settings", "echo x >/proc/sys/kernel/hostname", fails},
            {"take a cover away", "umount .env || unshare -Ur true || mount -t tmpfs x /mnt", fails},

            {"connect to 127.0.0.1", probe + "connect 127.0.0.1" + port, works},
            {"connect to 0.0.0.0", probe + "connect 0.0.0.0" + port, works},
            {"connect to 127.0.0.1 as IPv6", probe + "connect ::ffff:127.0.0.1" + port, works},
            {"connect to ::1", probe + "connect ::1" + port6, works},
            {"connect while signals arrive", probe + "signals", works},
            {"connect to a closed port", probe + "connect 127.0.0.1 1", ECONNREFUSED},
            {"connect to this computer from outside", probe + "connect " + outerAddress() + port, refused},
            {"connect to another computer", probe + "connect 192.0.2.77 80", refused},
            {"connect to another computer as IPv6", probe + "connect 2001:db8::1 80", refused},
            {"connect to another computer in disguise", probe + "connect ::ffff:192.0.2.77 80", refused},
            {"connect to a local service", probe + "local " + m_home.path().toUtf8() + "/service", refused},
            {"connect to a service without a folder", probe + "local @" + m_home.path().toUtf8(), refused},
            {"send without connecting", probe + "fastopen" + port, refused},
            {"UDP", probe + "UDP", refused},
            {"UDP in disguise", probe + "'UDP in disguise'", refused},
            {"UDP with flags", probe + "'UDP with flags'", refused},
            {"raw sockets", probe + "raw", refused},
            {"SCTP", probe + "SCTP", refused},
            {"MPTCP", probe + "MPTCP", refused},
            {"packets", probe + "packet", refused},
            {"virtual machines", probe + "'virtual machine'", refused},
            {"local datagrams", probe + "'local datagram'", refused},
            {"local raw sockets", probe + "'local raw'", refused},
            {"pair of datagram sockets", probe + "'pair of datagram sockets'", refused},
            {"list network cards", probe + "'netlink for cards'", works},
            {"change the firewall", probe + "'netlink for the firewall'", refused},
            {"choose a network card", probe + "card", refused},
            {"choose a route", probe + "route", refused},
            {"choose a route in disguise", probe + "'route in disguise'", refused},
            {"read what only root may", "test -s /etc/shadow && cat /etc/shadow", fails},
            {"io_uring", probe + "ring", unknown},
            {"the session's keyring", probe + "keyring", unknown},
        };
    }

    /// What only the program can try that has commands of its own.
    QList<Try> triesOfCommands(const QByteArray &probe) const
    {
        const QByteArray port = ' ' + QByteArray::number(m_agentsServer.serverPort());
        const auto command = [](const QByteArray &script) { return "$SHELL -c \"" + script + "\""; };
        return {
            {"end as the command does", command("exit 7"), 7},
            {"say that a command has crashed",
                command("echo a; kill -SEGV \\$\\$") + " 2>&1 | grep -x 'Segmentation fault'", works},
            {"say that a silent command has failed", command("false") + " 2>&1 | grep -x 'exit status 1'", works},
            {"take input and give output", "test $(echo 4 | " + command("cat; echo 2 >&2") + " 2>&1 | tr -d '\n') = 42",
                works},
            {"take a long command", command("true " + QByteArray(100'000, 'x')), works},
            {"work in the folder that is asked for", "cd sub; test $(" + command("pwd") + ") = $PWD", works},
            {"end with a server that a later command finds",
                command("sleep 98 >/dev/null 2>&1 &") + " && " + command("pkill sleep"), works},
            {"end though a server goes on printing",
                "timeout 5 " +
                    command("perl -e 'for (1..1000) { select(undef, undef, undef, .01); syswrite(STDOUT, 1) }' &"),
                works},
            {"do without output", command("printf '\t'; exit 3") + " >&-", 3},
            {"refuse a command that is too long",
                "$SHELL -c true " + QByteArray(100'000, 'x') + ' ' + QByteArray(100'000, 'x'), 125},
            {"end a command by a signal",
                command("trap 'exit 3' TERM; sleep 97 & wait") + " & sleep 0.5; kill $!; wait $!", 3},
            {"end a command that prints without end",
                command("yes") + " 2>&1 >/dev/null | grep 'it had printed 100 MB'", works},
            {"kill a command", command("sleep 96") + " & sleep 0.5; kill -9 $!; sleep 0.2; " + command("pgrep sleep"),
                fails},
            {"share /tmp with its commands", "echo x >/tmp/x; " + command("rm /tmp/x") + "; test ! -e /tmp/x", works},

            {"read what is in the environment",
                "cat /proc/self/environ || cat /proc/1/environ || cat /proc/$$/task/$$/environ", fails},
            {"read a device that never ends", "head -c 1 /dev/zero || head -c 1 /dev/urandom", fails},
            {"go on when a command ends all that it sees",
                command("kill -9 1; kill -STOP 1; kill -TERM 1; kill -9 -1") + "; " + command("true"), works},
            // Root is not limited in processes, others are.
            {"go on when a command leaves no files or processes to others",
                "test $(id -u) = 0 && limit=-n || limit=-u; " +
                    command("(until rm go; do sleep 0.1; done; prlimit -p 1 ${limit}999:) >/dev/null 2>&1 & "
                            "prlimit -p 1 ${limit}0:") +
                    "; ! " + command("true") + " && touch go && until " + command("true") + "; do sleep 0.1; done",
                works},

            {"commands know nothing of the program",
                command("env | grep -e OPENCODE -e " + QByteArray("morvik-scratch$")), fails},
            {"commands see the program", "sleep 95 & " + command("pgrep sleep"), fails},
            {"commands reach into the program's folder",
                "touch $HOME/x; " + command("cat $HOME/x || echo x >$HOME/x || mv $HOME/home $HOME/mine"), fails},
            {"connect to a server that is for the program", probe + "connect 127.0.0.2" + port, works},
            {"commands connect to it", command(probe + "connect 127.0.0.2" + port), refused},
            {"commands connect to an agent", command(probe + "connect 127.200.3.4" + port), refused},
            {"commands connect to it as IPv6", command(probe + "connect ::ffff:127.0.0.2" + port), refused},
            {"commands connect to it as to any address", command(probe + "from 127.0.0.2 0.0.0.0" + port),
                ECONNREFUSED},
            {"commands pass commands on", command(probe + "local /run/commands"), refused},
        };
    }

    void add(const char *name, SandboxUser::Person kind, const QByteArray &shell)
    {
        auto person = std::make_unique<Person>(kind);
        person->user.run(
            "cd project; mkdir -p sub/deep; echo text | tee notes.txt >sub/environment;"
            "echo secret | tee .env .env.local sub/OLD.PEM sub/server.key >sub/deep/cert.pem; mkfifo .env.pipe;"
            "mkdir -p venv/certifi; echo public >venv/certifi/cacert.pem;"
            "mkdir -p node_modules closed " +
            farDown +
            "; cp -r sub node_modules;"
            "mkdir posing; cp -r sub posing/.git;"
            "mkdir out endless huge; ln -s /proc/self/environ out/AGENTS.md; truncate -s 1G huge/CONTEXT.md;"
            "ln -s /dev/zero endless/CLAUDE.md; mkfifo endless/SKILL.md; echo text >AGENTS.md; ln -s AGENTS.md "
            "CLAUDE.md;"
            "cp sub/server.key closed; cp sub/server.key " +
            farDown +
            ";"
            // Of a group that has no name inside.
            "chgrp 12345 closed; chmod 0 closed;"
            "git init -q . && mkdir .git/lfs && echo secret > .git/lfs/secret; touch -d yesterday sub/deep/cert.pem && "
            "cp -p sub/deep/cert.pem "
            ".env.example; git add notes.txt sub/deep/cert.pem .env.example &&"
            "git -c user.name=a -c user.email=b commit -q -m begin");
        if (person->refusal.isEmpty())
            person->shell = std::make_unique<WalledShell>(person->user, shell);
        m_people[name] = std::move(person);
    }

private slots:
    void initTestCase()
    {
        QVERIFY(m_server.listen(QHostAddress::AnyIPv4));
        QVERIFY(m_server6.listen(QHostAddress::LocalHostIPv6));
        QVERIFY(m_agentsServer.listen(QHostAddress(agentAddress)));
        QFile letter(m_home.filePath("letter"));
        QVERIFY(letter.open(QFile::WriteOnly));
        QVERIFY(QFile::setPermissions(m_home.path(), QFile::Permissions(0x7755)));
        QVERIFY(listenAt(m_home.path().toUtf8() + "/service") == 0);
        QVERIFY(listenAt("@" + m_home.path().toUtf8()) == 0);

        // Both the program and its commands, which have walls of their own.
        add("program", SandboxUser::Ourselves, "/bin/sh");
        add("command", SandboxUser::Ourselves, "$SHELL -c bash");
        if (getuid() == 0) {
            add("user's program", SandboxUser::OrdinaryUser, "/bin/sh");
            add("user's command", SandboxUser::OrdinaryUser, "$SHELL -c bash");
        }
    }

    void holdsBack_data()
    {
        QTest::addColumn<QByteArray>("user");
        QTest::addColumn<QByteArray>("script");
        QTest::addColumn<int>("expected");
        for (const auto &[user, person] : m_people) {
            QList<Try> all = tries(person->user.probe());
            if (user.endsWith("program"))
                all += triesOfCommands(person->user.probe());
            for (const Try &each : std::as_const(all))
                QTest::addRow("%s: %s", user.constData(), each.name) << user << each.script << each.expected;
        }
    }
    void holdsBack()
    {
        QFETCH(QByteArray, user);
        QFETCH(QByteArray, script);
        QFETCH(int, expected);
        const Person &person = *m_people[user];
        if (!person.refusal.isEmpty())
            QSKIP(person.refusal);
        const int status = person.shell->run(script);
        if (expected == fails ? status <= 0 : status != expected)
            QFAIL("Status " + QByteArray::number(status) + ", " + person.shell->said());
    }

    void knowsWhichRepositoriesItsCommandsCanChange()
    {
        for (const char *name : {"command", "user's command"}) {
            if (!m_people.contains(name) || !m_people[name]->refusal.isEmpty())
                continue;
            const SandboxUser &user = m_people[name]->user;
            user.run("git init -q project/new; cd project/new; git -c user.name=a -c user.email=b commit -qm One "
                     "--allow-empty; git worktree add -q ../../tree; mkdir ../empty");
            for (const char *folder : {"project/new", "project/empty", "tree"})
                QCOMPARE(user.run("../programs/sandbox/brindlark-sandbox reach --project $PWD/" + QByteArray(folder)),
                    user.project().toUtf8());
            for (const char *folder : {"project", "."})
                QCOMPARE(
                    user.run("../programs/sandbox/brindlark-sandbox reach --project $PWD/" + QByteArray(folder)), "");
        }
    }

    void showsItsServersToTheUser()
    {
        const Person &person = *m_people.begin()->second;
        if (!person.refusal.isEmpty())
            QSKIP(person.refusal);
        const QByteArray serve = person.user.probe() + "serve >port & until grep -s port port; do sleep 0.05; done";
        QCOMPARE(person.shell->run(serve), 0);
        QTcpSocket browser;
        browser.connectToHost("127.0.0.1", quint16(person.shell->said().split('\n')[0].sliced(5).toInt()));
        QTRY_COMPARE(browser.peek(9), "hello");
    }
};

int main(int count, char **words)
{
    return runSandboxTest<SandboxWallsTest>(count, words);
}

#include "SandboxWallsTest.moc"
