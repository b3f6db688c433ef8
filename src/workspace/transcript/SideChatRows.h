#pragma once

#include "workspace/sidechat/SideChatSession.h"
#include "workspace/transcript/ChatRows.h"

/// The rows of a side chat. Its view makes them, so a side chat that nobody sees has none.
class SideChatRows : public ChatRows
{
    Q_OBJECT
    QML_ELEMENT
    /// Set once.
    Q_PROPERTY(SideChatSession *session READ session WRITE setSession REQUIRED)

public:
    SideChatSession *session() const { return m_session; }
    void setSession(SideChatSession *session);

private:
    QList<TranscriptRow> rowsFrom(qsizetype firstLine) const;
    void showConversation();
    void showChanges();

    SideChatSession *m_session = nullptr;
    qsizetype m_lineCount = 0;
};
