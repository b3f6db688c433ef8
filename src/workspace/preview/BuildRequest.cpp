#include "workspace/preview/BuildRequest.h"

#include "engine/site/Site.h"
#include "workspace/core/Core.h"
#include "workspace/preview/SitePreview.h"

using namespace Qt::StringLiterals;

void BuildRequest::draft()
{
    const auto request =
        u"Build this project for the local preview. Use its existing build setup and verify the result."_s;
    const QString written = m_core.composer.draft();
    if (written.endsWith(request))
        m_core.composer.requestFocus();
    else
        m_core.composer.prefill(written.isEmpty() ? request : written + u"\n\n"_s + request);
}

void BuildRequest::lookForBuild(WebTab *preview)
{
    const bool mayLook = m_pane.shows(preview) && !m_pane.root().isEmpty() && !m_core.turn.isRunning();
    if (mayLook && Site::builtEntry(preview->site(), m_pane.root()))
        m_site.showSitePreview();
}
