#include "workspace/changes/InspectorState.h"

using namespace Qt::StringLiterals;

QString InspectorState::title() const
{
    return !summary().knowsLines() && fileCount() > 0 ? u"Preview files"_s : u"Changes"_s;
}

QString InspectorState::status() const
{
    if (!failure().isEmpty())
        return u"Git failed"_s;
    if (fileCount() == 0)
        return inWorkTree() ? u"No changes"_s : u"No Git history"_s;
    return summary().plus() + summary().minus() == 0 ? fileCountText() : QString();
}

void InspectorState::adoptSummary()
{
    QList<ChangeRow> rows;
    for (const Change &file : summary().files)
        rows.append(ChangeRow::of(file, file.id));
    m_files.overwrite(rows);
}
