#pragma once

#include "tests/resultOf.h"
#include "tests/TestWorkspace.h"
#include "workspace/chats/Chats.h"
#include "workspace/preview/Preview.h"

/// A workspace with an open library and two chats of one project, of which `owls` is on the screen.
class PaneDesk : public TestWorkspace
{
public:
    RightPane &pane = *workspace.pane();
    SitePreview &site = *workspace.preview()->site();
    Chats &chats = *workspace.chats();
    const QUuid owls = QUuid::createUuid(), bats = QUuid::createUuid();

    PaneDesk()
    {
        resultOf(library.load());
        const QUrl folder = QUrl::fromLocalFile(project.path());
        library.change().threads = {{.id = owls, .folder = folder}, {.id = bats, .folder = folder}};
        chats.select(owls, false);
    }

    /// Writes the file, and shows it in a new tab.
    WebTab *openFile(const QString &path)
    {
        pane.openDocument(project.write(path));
        return pane.tab();
    }
    WebTab *openPage(const QString &address = QStringLiteral("https://example.test/"))
    {
        pane.openBrowser(QUrl(address));
        return pane.tab();
    }

    /// The labels of the tabs, the selected one in brackets: "a.ts [Files] page". A preview has the name of its page
    /// behind "site:", or behind "file:" when it shows only that file.
    static QString strip(const RightPane &pane)
    {
        QStringList labels;
        for (const WebTab *tab : pane.tabs().all()) {
            QString label = tab->kind() == TabPane::page ? QStringLiteral("page") : tab->pane().label();
            if (const TabSite *site = tab->page()->site())
                label = (tab->isFilePreview() ? "file:" : "site:") + site->pagePath();
            labels.append(tab == pane.tab() ? '[' + label + ']' : label);
        }
        return labels.join(' ');
    }
    QString strip() const { return strip(pane); }
};

/// The program, started again on the library that a desk has saved.
struct Restarted
{
    Workspace workspace;
    RightPane &pane = *workspace.pane();
    SitePreview &site = *workspace.preview()->site();

    explicit Restarted(PaneDesk &former) : workspace(former.services.forWorkspace())
    {
        if (!former.library.save() || !resultOf(workspace.library()->load()))
            qFatal("The library was not handed over.");
    }
    QString strip() const { return PaneDesk::strip(pane); }
};
