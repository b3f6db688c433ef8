#pragma once

#include "workspace/files/FolderListing.h"
#include "workspace/files/ShownDocument.h"
#include "workspace/tabs/WebTab.h"

/// The folders and files of the project, as tabs show them.
class Files : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    Files(Core &core, RightPane &pane, SitePreview &site) : m_core(core), m_pane(pane), m_site(site) {}

    // What the tab shows now. It follows the disk for as long as the view lives, which owns it.
    Q_INVOKABLE FolderListing *listing(WebTab *tab, QObject *view);
    Q_INVOKABLE ShownDocument *document(WebTab *tab, QObject *view);

private:
    Core &m_core;
    RightPane &m_pane;
    SitePreview &m_site;
};
