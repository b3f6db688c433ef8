#pragma once

#include "engine/replies/ProseLine.h"
#include "engine/replies/ReplyBlock.h"
#include "engine/replies/ReplyTable.h"

#include <QObject>

/// As much of a reply as one row of a list shows: some lines of prose, a table or a block of code.
struct ReplyPiece
{
    Q_GADGET
    Q_PROPERTY(bool isTable READ isTable)
    Q_PROPERTY(bool isCode READ isCode)
    /// Of code.
    Q_PROPERTY(QString title READ title)
    Q_PROPERTY(QString body READ body)
    Q_PROPERTY(bool continues MEMBER continues)

public:
    /// Laying out this much prose takes most of a frame. A selection ends with its piece, so people should hardly meet
    /// the cuts.
    static constexpr qsizetype mostLines = 160, mostCharacters = 12'000;

    QList<ProseLine> lines = {};
    std::optional<ReplyTable> table = {};
    std::optional<ReplyBlock::Snippet> code = {};
    /// It belongs to the same block of prose as the piece before it, and no gap lies between them.
    bool continues = false;

    bool operator==(const ReplyPiece &) const = default;

    /// Long prose is cut at line ends, so that no row is slow to make. While the message grows, the cuts stay where
    /// they are.
    static QList<ReplyPiece> of(const QString &message);
    /// The same without a look for blocks of code.
    static QList<ReplyPiece> ofProse(const QString &prose);

    bool isTable() const { return table.has_value(); }
    bool isCode() const { return code.has_value(); }
    QString title() const { return code ? code->title() : QString(); }
    QString body() const { return code ? code->body : QString(); }
};
