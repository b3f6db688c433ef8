#pragma once

#include "engine/updates/Updater.h"
#include "platform/Crypto.h"
#include "tests/HttpServer.h"
#include "tests/Signer.h"
#include "tests/TestFolder.h"

/// A publisher's server, and a computer with version 1.9 and an empty cache. Its pkexec waits for answerPassword().
class UpdateSource
{
public:
    static constexpr auto feedPath = "/releases/feed.json";
    static constexpr auto packagePath = "/releases/brindlark.deb";

    const Signer publisher;
    HttpServer server{"HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone"};
    // Must stay above files, whose paths are made from it: members are initialised in the order of
    // their declaration.
    const TestFolder folder;
    const Updater::Files files{folder.path("updates.json"), folder.path("pkexec").toUtf8()};
    QByteArray package = QByteArray(300'000, 'p');

    UpdateSource()
    {
        // Holds for the whole process, so the UpdateSource built last decides where the cache is.
        qputenv("XDG_CACHE_HOME", folder.path("cache").toUtf8());
        changeSettings({});
        // Notes its arguments in "calls", then polls until "answer" has content. It gives up once
        // its own file is gone, so it does not outlive the folder. The answer is used up by one
        // run, and code 0 moves installed.json over the settings as an installation would.
        folder.write("pkexec", "#!/bin/sh\ncd \"$(dirname \"$0\")\"\necho \"$@\" >>calls\n"
                               "until [ -s answer ]; do sleep 0.02; [ -e pkexec ] || exit; done\n"
                               "code=$(cat answer)\nrm answer\n[ $code != 0 ] || mv installed.json updates.json\n"
                               "exit $code\n");
        QFile::setPermissions(files.pkexec, QFile::ReadOwner | QFile::ExeOwner);
    }

    static QByteArray whole(const QByteArray &body)
    {
        return "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + QByteArray::number(body.size()) +
               "\r\n\r\n" + body;
    }

    // Starts from the defaults on each call, so changes from an earlier call are lost unless they
    // are given again.
    void changeSettings(const QJsonObject &changes, const QString &name = "updates.json") const
    {
        folder.write(name, changed({{"feed", server.address() + feedPath}, {"version", "1.9"},
                                       {"key", QString(publisher.publicKey().toBase64())}, {"architecture", "amd64"}},
                               changes));
    }

    /// Of version 1.10.
    QByteArray payload(const QJsonObject &changes = {}) const
    {
        // Compared number by number 1.10 is newer than 1.9, while compared as text it would be
        // older.
        return changed(
            {{"package", "brindlark"}, {"version", "1.10"}, {"architecture", "amd64"}, {"file", "brindlark.deb"},
                {"size", package.size()}, {"sha256", QString(Crypto::sha256(package).toHex())}},
            changes);
    }

    void publish(const QJsonObject &changes = {})
    {
        // Replaces all answers, including those a test has altered. The changes are made before
        // signing, so the signature covers them.
        server.answersByPath = {{feedPath, whole(publisher.publish(payload(changes)))}, {packagePath, whole(package)}};
    }

    qsizetype downloadCount() const { return server.requests.join().count(packagePath); }
    QStringList cached() const { return QDir(folder.path("cache/Brindlark/updates")).entryList(QDir::Files); }
    // The script writes one line for each time it is started.
    qsizetype passwordCount() const { return folder.read("calls").count('\n'); }

    /// With 0 version 1.10 is installed.
    void answerPassword(int exitCode) const
    {
        // Must be written before "answer", since the script may go on as soon as that file has
        // content.
        changeSettings({{"version", "1.10"}}, "installed.json");
        folder.write("answer", QByteArray::number(exitCode));
    }

private:
    static QByteArray changed(QJsonObject object, const QJsonObject &changes)
    {
        // Overwrites or adds, but cannot remove: a null value stays in the JSON as null.
        for (const QString &name : changes.keys())
            object[name] = changes[name];
        return QJsonDocument(object).toJson();
    }
};
