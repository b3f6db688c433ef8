#pragma once

#include "base/Scope.h"
#include "platform/FileDialogs.h"
#include "workspace/replies/ShownPiece.h"

#include <QUuid>

struct Core;

/// What the user can do with a reply of the chat on the screen, or with all of it.
class Replies : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    explicit Replies(Core &core);

    /// What the reply says, without its steps. Empty when the chat has no such line.
    Q_INVOKABLE QString textOf(const QUuid &line) const;

    /// Adds the reply to the composer's draft as a quote.
    Q_INVOKABLE void quote(const QUuid &line);
    /// Adds a piece of code to the draft, in its fences.
    Q_INVOKABLE void insertCode(const ReplyPiece &piece);
    /// Asks for a file and writes the reply into it.
    Q_INVOKABLE void saveAsFile(const QUuid &line);

    /// The whole chat, each line under the name of its speaker.
    Q_INVOKABLE QString conversationText() const;
    Q_INVOKABLE void saveConversation();

private:
    Task<> save(QString text, FileQuestion question);

    Core &m_core;
    Scope m_work;
};
