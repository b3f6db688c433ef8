/*
 * Flattens paths into the rows of a tree by comparing each path with the one before it, so that a
 * folder gets its row just once.
 */
#include "engine/changes/ReviewTree.h"

QList<ReviewTree::Row> ReviewTree::rows(const QList<const Change *> &files, const QSet<QString> &collapsed)
{
    QList<Row> rows;
    QStringView former;
    for (const Change *file : files) {
        const QString &path = file->id;
        qsizetype start = 0;
        bool isHidden = false;
        int level = 0;
        for (qsizetype end = path.indexOf(u'/'); end >= 0 && !isHidden; end = path.indexOf(u'/', start)) {
            const QString folder = path.first(end);
            // The slash is compared too: after "src/ab/x", the folder "src/a" is still new.
            if (!former.startsWith(QStringView(path).first(end + 1)))
                rows.append({folder, folder.sliced(start), level});
            isHidden = collapsed.contains(folder);
            start = end + 1;
            ++level;
        }
        if (!isHidden)
            rows.append({path, path.sliced(start), level, file});
        // Set for hidden files as well, or the next one would repeat the row of its collapsed
        // folder.
        former = path;
    }
    return rows;
}
