#include "workspace/changes/ChangeRow.h"

#include "base/Cell.h"

ChangeRow ChangeRow::of(const Change &file, const QString &name, int level)
{
    return {.path = file.id,
        .name = nameOnOneLine(name),
        .level = level,
        .isNew = file.kind == Change::Kind::added,
        .counted = file.counted,
        .plus = file.plus,
        .minus = file.minus};
}
