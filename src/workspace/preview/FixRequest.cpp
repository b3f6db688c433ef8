#include "workspace/preview/FixRequest.h"

#include "workspace/core/Core.h"

#include <algorithm>

using namespace Qt::StringLiterals;

void FixRequest::askToFix(TabSite *site)
{
    const std::optional<PreviewIssue> issue = site->issue();
    if (!issue)
        return;
    Composer &composer = m_core.composer;
    const Source report{
        .name = u"Preview issue"_s, .text = issue->summary + u"\nLocation in preview: "_s + issue->location};
    const bool isAttached = std::ranges::any_of(composer.attachments(),
        [&](const Source &source) { return source.name == report.name && source.text == report.text; });
    if (!isAttached && !composer.attach(report))
        return;
    if (composer.draft().isEmpty())
        composer.prefill(u"Fix this preview issue and verify the site works."_s);
    else
        composer.requestFocus();
}
