#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>

class ProjectList;
struct Core;

/// The chat that is being answered, for the button that leads back to it.
class BackgroundRun : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString projectName READ projectName NOTIFY changed)
    Q_PROPERTY(QString path READ path NOTIFY changed)
    /// What it asks of the user, such as "Review command". Empty while it just runs.
    Q_PROPERTY(QString request READ request NOTIFY changed)

public:
    BackgroundRun(Core &core, ProjectList &projects);

    QString title() const;
    QString projectName() const;
    QString path() const;
    QString request() const;

signals:
    void changed();

private:
    QUrl folder() const;

    Core &m_core;
    ProjectList &m_projects;
};
