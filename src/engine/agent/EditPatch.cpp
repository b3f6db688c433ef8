#include "engine/agent/EditPatch.h"

#include <QStringList>

std::optional<QString> EditPatch::withLinesOf(const QString &text, State state, const QString &patch)
{
    const bool isBefore = state == State::before;
    const QChar own = isBefore ? u'-' : u'+', other = isBefore ? u'+' : u'-';
    // The mark at the beginning of a file is not shown either.
    const QList<QStringView> lines =
        QStringView(text).sliced(text.startsWith(QChar::ByteOrderMark) ? 1 : 0).split(u'\n');
    QStringList result = patch.split(u'\n');
    std::optional<QStringView> indentation;
    qsizetype next = 0;
    for (QString &shown : result) {
        // "@@ -2,9 +2,9 @@"
        if (shown.startsWith(u'@'))
            next = shown.split(u' ').value(isBefore ? 1 : 2).mid(1).section(u',', 0, 0).toLongLong() - 1;
        if (!shown.startsWith(own) && !shown.startsWith(u' '))
            continue;
        QStringView line = lines.value(next++);
        const QStringView rest = QStringView(shown).sliced(1);
        if (line.endsWith(u'\r') && !rest.endsWith(u'\r'))
            line.chop(1);
        if (line.trimmed() != rest.trimmed())
            return std::nullopt;
        if (!indentation && !rest.trimmed().isEmpty())
            indentation = line.endsWith(rest) ? line.chopped(rest.size()) : QStringView();
        shown = shown[0] + line.toString();
    }
    for (QString &shown : result) {
        if (indentation && shown.startsWith(other) && shown.size() > 1)
            shown.insert(1, indentation->toString());
    }
    return result.join(u'\n');
}
