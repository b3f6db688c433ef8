#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "workspace/tabs/TabPage.h"

#include <QPointer>

struct SiteRefresh;

/// Keeps a preview in step with the files that it has loaded. Edited styles are swapped in the living page, which keeps
/// its state; every other edit reloads it.
class LiveRefresh : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    /// Null while no page is on the screen. One without a site is left alone.
    Q_PROPERTY(TabPage *page READ page WRITE setPage NOTIFY pageChanged)

public:
    using QObject::QObject;

    TabPage *page() const { return m_page; }
    void setPage(TabPage *page);

signals:
    void pageChanged();

private:
    /// Nothing here is told to the user: what fails in place ends in a reload.
    void hear(const Problem &) override {}

    Task<> followEdits();
    Task<> catchUp();
    Task<bool> refreshStyles(SiteRefresh refresh);
    bool stillShows(const QString &pageFile) const;

    QPointer<TabPage> m_page;
    Scope m_work{*this};
};
