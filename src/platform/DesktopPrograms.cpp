#include "platform/DesktopPrograms.h"

#include "base/inBackground.h"
#include "base/Problem.h"
#include "base/processEnded.h"
#include "base/Signal.h"
#include "platform/keepApart.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QFileInfo>
#include <QProcess>
#include <QScopeGuard>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

// Not QDesktopServices, which reports success when nothing was opened. Not ChildProcess either: the browser that an
// opener starts must neither end with our program nor write into our pipes.
static Task<bool> runOpener(QString opener, QStringList arguments)
{
    QProcess watcher;
    keepApart(watcher);
    watcher.start(u"setsid"_s, QStringList{u"--fork"_s, u"--wait"_s, opener} + arguments);
    // That ends setsid alone, and at once.
    const auto stopWatching = qScopeGuard([&watcher] {
        watcher.kill();
        watcher.waitForFinished();
    });
    if (co_await processEnded(&watcher, 2s))
        co_return watcher.exitCode() == 0;
    // On a plain desktop the opener stays for as long as the program that it has started.
    co_return watcher.state() == QProcess::Running;
}

static Task<bool> openWithItsProgram(QUrl address)
{
    return runOpener(u"xdg-open"_s, {address.toString(QUrl::FullyEncoded)});
}

static bool isExistingFolder(const QString &path)
{
    return QFileInfo(path).isDir();
}

Task<> DesktopPrograms::openLink(QUrl link)
{
    if (!link.isValid() || link.host().isEmpty() || (link.scheme() != u"http" && link.scheme() != u"https"))
        throw Problem(u"Only web links can be opened"_s);
    const bool isOpen = co_await openWithItsProgram(link);
    if (!isOpen)
        throw Problem(u"Couldn’t open the link"_s);
}

Task<> DesktopPrograms::openFolder(QString path)
{
    // A file that has taken the folder's place would be opened with its own program, or run.
    const bool isFolder = co_await inBackground(&isExistingFolder, path);
    if (!isFolder)
        throw Problem(u"The folder no longer exists"_s);
    const bool isOpen = co_await openWithItsProgram(QUrl::fromLocalFile(path));
    if (!isOpen)
        throw Problem(u"Couldn’t open the folder"_s);
}

Task<> DesktopPrograms::reveal(QString path)
{
    const QString service = u"org.freedesktop.FileManager1"_s;
    QDBusMessage request =
        QDBusMessage::createMethodCall(service, u"/org/freedesktop/FileManager1"_s, service, u"ShowItems"_s);
    request << QStringList{QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded)} << QString();
    QDBusPendingCallWatcher answer(QDBusConnection::sessionBus().asyncCall(request));
    if (!answer.isFinished())
        std::ignore = co_await Signal(&answer, &QDBusPendingCallWatcher::finished);
    if (answer.isError())
        co_await openFolder(QFileInfo(path).path());
}

Task<> DesktopPrograms::writeEmail(QString subject, QString body)
{
    // Not --body: xdg-email echoes that, so "\n" in code would become a line break and "\c" would end the text.
    const QByteArray lines = QUrl::toPercentEncoding(body.replace(u"\r\n"_s, u"\n"_s).replace(u'\n', u"\r\n"_s));
    const QStringList message{
        QString::fromLatin1("mailto:?subject=" + QUrl::toPercentEncoding(subject) + "&body=" + lines)};
    // The kernel passes no argument above 128 KiB, and the openers add a little to it.
    if (message.first().size() > 128'000)
        throw Problem(u"Too long for an email. Save it as a file instead."_s);
    if (!co_await runOpener(u"xdg-email"_s, message))
        throw Problem(u"Couldn’t open the mail program"_s);
}
