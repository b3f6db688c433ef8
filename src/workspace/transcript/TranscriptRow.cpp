#include "workspace/transcript/TranscriptRow.h"

static constexpr int charactersOfLine = 95;

static qsizetype linesOfPiece(const ReplyPiece &piece)
{
    if (piece.code)
        return piece.code->body.count(u'\n') + 4;
    if (piece.table)
        return piece.table->rows.size() * 3 / 2;
    qsizetype lines = 0;
    for (const ProseLine &line : piece.lines)
        lines += (line.text.size() + charactersOfLine - 1) / charactersOfLine;
    return lines + piece.lines.size() / 4;
}

int TranscriptRow::estimatedLines() const
{
    if (const auto *prompt = std::get_if<Prompt>(&content))
        return int(prompt->part.count(u'\n') + prompt->part.size() / charactersOfLine + (prompt->isFirst ? 3 : 1));
    const auto *piece = std::get_if<ReplyPiece>(&content);
    return piece ? int(linesOfPiece(*piece)) : 1;
}
