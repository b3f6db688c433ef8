#pragma once

#include "base/Task.h"
#include "engine/shipping/StaticRelease.h"

/// Where a site is published. Each part is a name or an identifier.
struct VercelProject
{
    /// The team or the user.
    QString scope;
    QString name;

    /// From the file that `vercel link` has written into the folder. Throws a Problem.
    static VercelProject linkedIn(const QString &folder);
    /// Throws a Problem unless both can stand on a command line.
    void validate() const;
};

/// Publishes a site with Vercel's command-line tool, which the user has installed and signed in to.
namespace Vercel {
/// Gives the address of the deployment. Only Production makes a project that is not there. Throws a Problem.
Task<QString> deploy(StaticRelease release, VercelProject project, bool isProduction);

/// The address in what a deployment has printed. Throws a Problem when there is none of Vercel's.
QString deploymentURL(const QByteArray &output);
/// The sentence for what a failed call has printed.
QString failure(const QByteArray &output);
}
