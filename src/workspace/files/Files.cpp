#include "workspace/files/Files.h"

FolderListing *Files::listing(WebTab *tab, QObject *view)
{
    return new FolderListing(m_core, m_pane, *tab, view);
}

ShownDocument *Files::document(WebTab *tab, QObject *view)
{
    return new ShownDocument(m_core, m_pane, m_site, *tab, view);
}
