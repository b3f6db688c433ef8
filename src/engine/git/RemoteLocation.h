#pragma once

#include "engine/git/GitCommand.h"

#include <QUrl>

inline const QString gitHubHost = QStringLiteral("github.com");

/// Where another repository is: an HTTPS or SSH address without a password, or an absolute path.
struct RemoteLocation
{
    /// Throws a Problem for anything else.
    explicit RemoteLocation(const QString &address);

    /// As it was given.
    QString location;
    /// In lower case; empty for a path on this computer.
    QString host;
    QString path;

    /// Git asks for one, or sends what it has kept.
    bool takesPassword() const { return location.startsWith(QLatin1String("https://")); }
    /// What stands before a command that talks to it. GitCommand takes from it which protocol git may speak.
    GitArguments options() const;
    /// GitHub's page that compares the branch and offers a pull request. Throws a Problem when this is elsewhere.
    QUrl comparisonPage(const QString &branch) const;

    static bool isValidName(const QString &remote);
};
