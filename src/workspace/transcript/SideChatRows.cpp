#include "workspace/transcript/SideChatRows.h"

#include "workspace/transcript/LineCutter.h"

void SideChatRows::setSession(SideChatSession *session)
{
    Q_ASSERT(!m_session);
    m_session = session;
    connect(session, &SideChatSession::opened, this, &SideChatRows::showConversation);
    connect(session, &SideChatSession::linesChanged, this, &SideChatRows::showChanges);
    showConversation();
}

QList<TranscriptRow> SideChatRows::rowsFrom(qsizetype firstLine) const
{
    const QList<Line> &lines = m_session->lines();
    QList<TranscriptRow> rows;
    for (qsizetype index = firstLine; index < lines.size(); ++index)
        rows.append(LineCutter::plainRowsOf(lines[index]));
    if (m_session->isPending())
        rows.append({{{}, TranscriptRow::Kind::working}, QStringLiteral("Thinking"), true, true});
    return rows;
}

void SideChatRows::showConversation()
{
    m_lineCount = m_session->lines().size();
    m_rows.reset(rowsFrom(0));
}

// Lines come and go only at the end.
void SideChatRows::showChanges()
{
    const QList<Line> &lines = m_session->lines();
    const qsizetype keptLines = std::min(std::exchange(m_lineCount, lines.size()), lines.size());
    int keptRows = keptLines == 0 ? 0 : int(all().size());
    while (keptRows > 0 && all()[keptRows - 1].id.line != lines[keptLines - 1].id)
        --keptRows;
    m_rows.replace(keptRows, int(all().size()) - keptRows, rowsFrom(keptLines));
    if (m_session->isPending())
        emit turnBegan();
}
