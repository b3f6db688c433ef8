#include "workspace/attachments/ShownSource.h"

#include "base/Cell.h"
#include "base/Characters.h"

#include <QSet>

ShownSource ShownSource::of(const Source &source, bool isPending)
{
    return {
        .id = source.id,
        .name = source.address() ? source.name : nameOnOneLine(source.name),
        .displayName = nameOnOneLine(source.displayName()),
        .symbol = source.symbol(),
        .text = source.text,
        .excerpt = Characters::first(180, source.text).remove(u'\r').replace(u'\n', u' '),
        .thumbnail = source.thumbnail,
        .element = source.element,
        .isLink = source.address().has_value(),
        .isPending = isPending,
    };
}

QList<SourceRow> SourceRow::of(const QList<Source> &sources, const QSet<QUuid> &pending)
{
    QList<SourceRow> rows;
    for (const Source &source : sources)
        rows.append({source.id, ShownSource::of(source, pending.contains(source.id))});
    return rows;
}
