#pragma once

#include "tests/workspace/tabs/PaneDesk.h"

/// A desk whose project has got a small site since its chat was opened.
class SiteDesk : public PaneDesk
{
public:
    static constexpr const char *sourcePage = "<script type=module src='/src/main.tsx'></script>";

    SiteDesk()
    {
        for (const char *file : {"index.html", "about.html", "docs/index.html", "style.css", "logo.png"})
            writeAt(file, -60);
    }

    /// So many seconds from now. The clock of files is too coarse to tell what came first.
    QString writeAt(const QString &path, int seconds, const QByteArray &content = "x")
    {
        QFile file(project.write(path, content));
        file.open(QFile::ReadWrite);
        file.setFileTime(QDateTime::currentDateTime().addSecs(seconds), QFile::FileModificationTime);
        return file.fileName();
    }

    const ThreadInfo &chat() const { return *library.chat(owls); }
    QString notice() { return workspace.window()->notice(); }

    /// The strip when no page loads any more.
    static QString loadedStrip(const RightPane &pane)
    {
        const auto isLoading = [](const WebTab *tab) { return tab->page()->isLoading(); };
        return QTest::qWaitFor([&] { return !pane.tabs().first(isLoading); }) ? strip(pane) : "still loading";
    }
    QString loadedStrip() const { return loadedStrip(pane); }

    /// Shows the preview, and goes on to a page of it.
    WebTab *openSite(const QString &page = {})
    {
        site.showSitePreview();
        pane.tab()->page()->loadSite(page);
        loadedStrip();
        return pane.tab();
    }
    /// Of the page that has loaded last for the first time.
    FakeWebView &view() { return *services.web.views.last(); }
};
