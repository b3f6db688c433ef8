#pragma once

#include <QHash>
#include <QString>

#include <array>
#include <optional>

/// The state of each file from which the agent has worked out an edit.
///
/// The agent computes the new text when the tool call begins, which can be several approvals before the user sees it.
/// Allowing the edit would undo whatever was saved in between.
class EditBaselines
{
public:
    explicit EditBaselines(const QString &folder) : m_folder(folder) {}

    /// Only the first time that a call names its file counts. The path may be relative to the folder.
    void note(const QString &callID, const QString &path);
    bool isOutdated(const QString &callID) const;
    /// The other edits of this file are computed after this one, so their baseline is taken again when it has ended.
    void allow(const QString &callID);
    void end(const QString &callID);
    void forgetAll() { m_calls.clear(); }

private:
    /// Inode, size and time of the last change. All zero for a missing file.
    using FileState = std::array<qint64, 4>;
    struct Call
    {
        QString path;
        /// Empty while an allowed edit is writing the file.
        std::optional<FileState> baseline;
        bool isAllowed = false;
    };

    static FileState stateOf(const QString &path);
    void takeBaselines(const QString &path);

    const QString m_folder;
    QHash<QString, Call> m_calls;
};
