#include "engine/git/GitSnapshot.h"

#include "base/Problem.h"
#include "engine/git/GitCommand.h"

#include <algorithm>

using namespace Qt::StringLiterals;

bool GitSnapshot::hasConflict() const
{
    return std::ranges::any_of(files, &GitFile::conflict);
}

bool GitSnapshot::wouldCommitTheSame(const GitSnapshot &other) const
{
    return branch == other.branch && head() == other.head() && stagedEntries == other.stagedEntries;
}

// The last field is the path, which may contain spaces.
static QByteArrayList fieldsOf(const QByteArray &record, qsizetype count)
{
    QByteArrayList fields;
    qsizetype start = 0;
    while (fields.size() < count - 1) {
        const qsizetype space = record.indexOf(' ', start);
        if (space < 0)
            throw Problem(u"Unexpected Git status format."_s);
        fields += record.sliced(start, space - start);
        start = space + 1;
    }
    return fields << record.sliced(start);
}

static void readHeader(const QByteArray &record, GitStatus &status)
{
    const QByteArray value = record.mid(record.indexOf(' ', 2) + 1);
    if (record.startsWith("# branch.oid ")) {
        status.hasCommits = value != "(initial)";
    } else if (record.startsWith("# branch.head ") && value != "(detached)") {
        status.snapshot.branch = QString::fromUtf8(value);
    } else if (record.startsWith("# branch.upstream ")) {
        status.snapshot.upstream = QString::fromUtf8(value);
    } else if (const QByteArrayList counts = value.split(' ');
        record.startsWith("# branch.ab ") && counts.size() == 2) {
        status.snapshot.ahead = counts[0].mid(1).toInt();
        status.snapshot.behind = counts[1].mid(1).toInt();
    }
}

GitStatus GitStatus::parse(const QByteArray &output)
{
    GitStatus status;
    status.snapshot.initialized = true;
    const auto add = [&status](const QByteArray &path, GitFile file) {
        file.path = QString::fromUtf8(path);
        file.pathBytes = path;
        status.snapshot.files += file;
    };
    for (const QByteArray &record : splitOutput(output, '\0')) {
        if (record.startsWith("# ")) {
            readHeader(record, status);
        } else if (record.startsWith("? ")) {
            add(record.sliced(2), {.unstaged = true});
        } else if (record.startsWith("u ")) {
            add(fieldsOf(record, 11).last(), {.unstaged = true, .conflict = true});
        } else if (record.startsWith("1 ")) {
            const QByteArrayList fields = fieldsOf(record, 9);
            const bool isStaged = !fields[1].startsWith('.');
            add(fields[8], {.staged = isStaged, .unstaged = !fields[1].endsWith('.')});
            if (isStaged)
                status.snapshot.stagedEntries += StagedEntry{.path = fields[8], .object = fields[7], .mode = fields[4]};
        }
    }
    return status;
}
