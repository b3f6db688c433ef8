#include "workspace/replies/Replies.h"

#include "base/inBackground.h"
#include "engine/turn/ReplySegment.h"
#include "platform/writeWhole.h"
#include "workspace/core/Core.h"

#include <QFileInfo>
#include <QSaveFile>

using namespace Qt::StringLiterals;

Replies::Replies(Core &core) : m_core(core), m_work(core.window) {}

QString Replies::textOf(const QUuid &id) const
{
    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat)
        return {};
    const auto line = std::ranges::find(chat->lines, id, &Line::id);
    return line == chat->lines.end() ? QString() : messageText(*line);
}

void Replies::quote(const QUuid &line)
{
    const QString draft = m_core.composer.draft();
    const QString quoted = u"> "_s + textOf(line).replace(u'\n', u"\n> "_s);
    m_core.composer.prefill((draft.isEmpty() ? draft : draft + u'\n') + quoted + u"\n\n"_s);
}

void Replies::insertCode(const ReplyPiece &piece)
{
    if (piece.code)
        m_core.composer.prefill(piece.code->appendedTo(m_core.composer.draft()));
}

void Replies::saveAsFile(const QUuid &line)
{
    m_work.start(save(textOf(line), {.message = u"Save reply"_s, .start = u"Reply.md"_s}));
}

QString Replies::conversationText() const
{
    QStringList entries;
    if (const ThreadInfo *chat = m_core.library.currentChat()) {
        for (const Line &line : chat->lines)
            entries.append((line.user ? u"You\n"_s : u"Brindlark\n"_s) + messageText(line));
    }
    return entries.join(u"\n\n"_s);
}

void Replies::saveConversation()
{
    m_work.start(save(conversationText(), {.message = u"Save conversation"_s, .start = u"Conversation.md"_s}));
}

// Not a FileReplacement: that is for files of our own, which only the user may read and whose folder we own.
static void writeDocument(const QString &path, const QString &text)
{
    QSaveFile file(path);
    if (!file.open(QFile::WriteOnly | QFile::Unbuffered) || !writeWhole(file, text.toUtf8()) || !file.commit())
        throw Problem(u"Couldn’t save %1: %2"_s.arg(QFileInfo(path).fileName(), file.errorString()));
}

Task<> Replies::save(QString text, FileQuestion question)
{
    const QString path = co_await m_core.services.dialogs.askWhereToSave(question);
    if (path.isEmpty())
        co_return;
    co_await inBackground(writeDocument, path, text);
    m_core.window.notify(u"Saved %1"_s.arg(QFileInfo(path).fileName()));
}
