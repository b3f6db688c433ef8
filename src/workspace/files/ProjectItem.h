#pragma once

#include <QObject>
#include <QPointer>
#include <qqmlintegration.h>
#include <QStringList>

class RightPane;
class WebTab;
struct Core;

/// The folder or file that a tab shows, and the way up from it. All paths are absolute.
class ProjectItem : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString path READ path CONSTANT)
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QStringList parents READ parents CONSTANT)

public:
    QString path() const { return m_path; }
    QString name() const { return nameOf(m_path); }
    /// The folders from the root down to the one that holds it. None for the root, and for what lies elsewhere.
    QStringList parents() const;
    /// As it is shown.
    Q_INVOKABLE static QString nameOf(const QString &path);

    Q_INVOKABLE void showFolder(const QString &folder);
    Q_INVOKABLE void showParent();

protected:
    ProjectItem(Core &core, RightPane &pane, WebTab &tab, QObject *parent);

    /// It may have changed on the disk.
    virtual void reload() = 0;

    const QString &root() const { return m_root; }
    /// Null once it is closed, which may be a moment before its view goes.
    WebTab *tab() const { return m_tab; }

private:
    const QPointer<WebTab> m_tab;
    const QString m_root;
    const QString m_path;
};
