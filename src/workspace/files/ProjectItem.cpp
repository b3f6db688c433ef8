#include "workspace/files/ProjectItem.h"

#include "base/Cell.h"
#include "platform/Paths.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

#include <QDir>

ProjectItem::ProjectItem(Core &core, RightPane &pane, WebTab &tab, QObject *parent)
    : QObject(parent)
    , m_tab(&tab)
    , m_root(QDir::cleanPath(pane.root()))
    , m_path(tab.kind() == TabPane::files ? m_root : tab.path())
{
    connect(&core.project, &CurrentProject::filesChanged, this, &ProjectItem::reload);
    connect(&tab, &WebTab::refreshRequested, this, &ProjectItem::reload);
}

QString ProjectItem::nameOf(const QString &path)
{
    const QString name = QFileInfo(path).fileName();
    return nameOnOneLine(name.isEmpty() ? path : name);
}

QStringList ProjectItem::parents() const
{
    QStringList folders;
    for (QString item = m_path; item.size() > m_root.size() && Paths::isInside(item, m_root);) {
        item = QFileInfo(item).path();
        folders.prepend(item);
    }
    return folders;
}

void ProjectItem::showFolder(const QString &folder)
{
    if (m_tab)
        m_tab->visit(folder == m_root ? TabPane{TabPane::files} : TabPane{TabPane::directory, folder});
}

void ProjectItem::showParent()
{
    showFolder(QFileInfo(m_path).path());
}
