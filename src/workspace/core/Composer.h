#pragma once

#include "engine/attachments/Source.h"
#include "engine/models/ChatModel.h"
#include "workspace/core/Draft.h"

#include <QHash>
#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QSet>
#include <QUrl>

#include <functional>

class CurrentProject;
class LibraryState;
class Turn;
class WindowState;
struct Library;

/// The message that the user writes, with its attachments, and the model that will answer it.
class Composer : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString draft READ draft WRITE setDraft NOTIFY draftChanged)
    /// The same text with its selection, for the editor.
    Q_PROPERTY(Draft *message READ message CONSTANT)
    Q_PROPERTY(ChatModelEnum::ChatModel codeModel READ codeModel NOTIFY modelChanged)
    Q_PROPERTY(EffortEnum::Effort effort READ effort NOTIFY modelChanged)

public:
    Composer(LibraryState &library, WindowState &window, CurrentProject &project, Turn &turn);

    QString draft() const { return m_message.text(); }
    void setDraft(const QString &text) { m_message.replace(text); }
    Draft *message() { return &m_message; }
    /// Begins a message for the user, replacing what was written.
    Q_INVOKABLE void prefill(const QString &text);
    Q_INVOKABLE void requestFocus() { emit focusRequested(); }

    const QList<Source> &attachments() const { return m_attachments; }
    void setAttachments(const QList<Source> &attachments);
    /// Adds it to the message and asks for the focus. False when the message has six already, which the user is told.
    bool attach(const Source &source);
    /// Replaces the attachment with this id, also in the kept draft of another chat, or removes it for `std::nullopt`.
    /// The replacement keeps the id.
    void replaceSource(QUuid id, const std::optional<Source> &replacement);
    /// The attachments that are still being read. They are not saved.
    const QSet<QUuid> &pendingImports() const { return m_pendingImports; }
    void setPendingImports(const QSet<QUuid> &attachments);
    /// One of them belongs to this message, and not to the kept draft of another chat.
    bool preparingSources() const;

    /// A message that goes out once its attachments are read. A change of the message drops it.
    void sendAfterImport(const std::function<void()> &send);
    bool sendsAfterImport() const { return bool(m_sendAfterImport); }
    /// Sends that message, unless one of its attachments is still being read.
    void sendIfRead();

    /// Keeps the message with the chat it is written for, before another one is shown. A save stores it anyway.
    void keepDraft();
    /// Shows what was kept for the context on the screen.
    void restoreDraft();
    /// Forgets what was written for a new chat of this folder.
    void forgetDraft(const QUrl &folder);

    ChatModel codeModel() const { return m_codeModel; }
    Effort effort() const { return m_effort; }
    /// These do nothing while a turn runs, nor for an effort that the model doesn't have.
    Q_INVOKABLE void selectCodeModel(ChatModelEnum::ChatModel model, bool adultConfirmed);
    Q_INVOKABLE void changeEffort(EffortEnum::Effort effort);

signals:
    void draftChanged();
    void attachmentsChanged();
    void pendingImportsChanged();
    void sendsAfterImportChanged();
    void modelChanged();
    void focusRequested();

private:
    void storeDraft(Library &library) const;

    LibraryState &m_library;
    WindowState &m_window;
    CurrentProject &m_project;
    Turn &m_turn;
    Draft m_message;
    QList<Source> m_attachments;
    QSet<QUuid> m_pendingImports;
    std::function<void()> m_sendAfterImport;

    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(
        Composer, ChatModel, m_codeModel, ChatModel::privateAI, &Composer::modelChanged)
    /// What was last used with the other models.
    QHash<ChatModel, Effort> m_codeEfforts;
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(Composer, Effort, m_effort, firstEffort, &Composer::modelChanged)
};
