#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/library/Conversation.h"
#include "engine/models/ChatModel.h"
#include "workspace/core/Draft.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

struct Core;
struct Library;
struct SideChatRequest;

/// A plain conversation with the model, which has no project and no tools.
///
/// The standalone session is the general chat: it keeps its conversations in the library, and has its own model. That
/// of a tab is never saved, and asks the private model with the effort of the coding chat.
class SideChatSession : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool standalone READ standalone CONSTANT)
    Q_PROPERTY(QVariant cacheID READ cacheID NOTIFY opened)
    Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY linesChanged)
    /// The draft with its selection, for the editor.
    Q_PROPERTY(Draft *message READ message CONSTANT)
    Q_PROPERTY(bool hasDraft READ hasDraft NOTIFY draftChanged)
    Q_PROPERTY(ChatModelEnum::ChatModel model READ model NOTIFY modelChanged)
    Q_PROPERTY(EffortEnum::Effort effort READ effort NOTIFY modelChanged)
    Q_PROPERTY(bool pending READ isPending NOTIFY pendingChanged)
    Q_PROPERTY(QString failure READ failure NOTIFY failureChanged)

public:
    SideChatSession(Core &core, bool standalone, QObject *parent = nullptr);

    bool standalone() const { return m_standalone; }
    /// The id of the open conversation, or the one that it will get with its first reply.
    QUuid cacheID() const { return m_conversation.id; }
    /// While a request is out, the last one is its question.
    const QList<Line> &lines() const { return m_conversation.lines; }
    bool isEmpty() const { return lines().isEmpty(); }

    Draft *message() { return &m_message; }
    QString draft() const { return m_message.text(); }
    void setDraft(const QString &text) { m_message.replace(text); }
    /// More than white space.
    bool hasDraft() const;
    Q_INVOKABLE void requestFocus() { emit focusRequested(); }

    ChatModel model() const { return m_model; }
    Effort effort() const { return m_efforts.value(m_model, firstEffort); }
    /// These two do nothing in a tab, nor while a request is out.
    Q_INVOKABLE void select(ChatModelEnum::ChatModel model, bool adultConfirmed);
    Q_INVOKABLE void selectEffort(EffortEnum::Effort effort);

    /// A request is out. There is at most one.
    bool isPending() const { return m_pending; }
    Q_INVOKABLE void send();
    /// Ends the request, and puts its question back into the draft.
    Q_INVOKABLE void stop();

    /// The sentence under the transcript, as it reads now. Empty when nothing has failed.
    QString failure() const;
    void setFailure(const QString &sentence);

    /// These two do nothing while a request is out. An id that the library doesn't have opens a new conversation.
    Q_INVOKABLE void open(const QUuid &conversation);
    Q_INVOKABLE void deleteConversation(QUuid conversation);

signals:
    /// Another conversation is shown, or the same one anew. Emitted before `linesChanged`.
    void opened();
    void linesChanged();
    void draftChanged();
    void modelChanged();
    void pendingChanged();
    void failureChanged();
    void focusRequested();

private:
    void hear(const Problem &problem) override { setFailure(problem.sentence()); }
    Task<> ask();
    Task<std::optional<QString>> answer(SideChatRequest request);
    void keepReply(const QString &text);
    QString unsentText() const;
    void takeQuestionBack();
    void finishRequest();
    QUuid draftID() const;
    /// Keeps it in the library. That of a tab goes with the tab.
    void keepDraft();
    void storeDraft(Library &library) const;
    void restoreDraft();
    void save();

    Core &m_core;
    const bool m_standalone;
    /// The id of the conversation that has no lines yet.
    QUuid m_blankID = QUuid::createUuid();
    Conversation m_conversation{m_blankID};
    Draft m_message;
    ChatModel m_model = ChatModel::privateAI;
    QHash<ChatModel, Effort> m_efforts;
    Q_OBJECT_BINDABLE_PROPERTY(SideChatSession, bool, m_pending, &SideChatSession::pendingChanged)
    Q_OBJECT_BINDABLE_PROPERTY(SideChatSession, QString, m_failure, &SideChatSession::failureChanged)
    Scope m_work{*this};
};
