#include "engine/replies/ReplyPiece.h"

QList<ReplyPiece> ReplyPiece::ofProse(const QString &prose)
{
    QList<ReplyPiece> pieces;
    bool isFull = true;
    qsizetype characters = 0;
    for (const ReplyTable::Part &part : ReplyTable::parts(ReplyBlock::withCodeEscaped(prose))) {
        const QString *line = std::get_if<QString>(&part);
        if (isFull || !line) {
            pieces.append(ReplyPiece{.continues = !pieces.isEmpty()});
            characters = 0;
        }
        ReplyPiece &piece = pieces.last();
        if (line) {
            piece.lines.append(ProseLine::of(*line));
            characters += line->size();
        } else {
            piece.table = std::get<ReplyTable>(part);
        }
        isFull = piece.table || piece.lines.size() >= ReplyPiece::mostLines || characters >= ReplyPiece::mostCharacters;
    }
    return pieces;
}

QList<ReplyPiece> ReplyPiece::of(const QString &message)
{
    QList<ReplyPiece> pieces;
    for (const ReplyBlock &block : ReplyBlock::parse(message)) {
        if (block.code)
            pieces.append(ReplyPiece{.code = block.code});
        else
            pieces.append(ofProse(block.prose));
    }
    return pieces;
}
