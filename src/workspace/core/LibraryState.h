#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/library/Library.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QTimer>

#include <functional>
#include <future>

class KeyStore;
class LibraryWriter;

/// All that the user has, and its way to the disk and back.
///
/// It is made first and knows no other feature. Those that have something to store with it register an addition.
class LibraryState : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// The window takes no input but Quit meanwhile.
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY isLoadingChanged)

public:
    explicit LibraryState(KeyStore &keys);
    ~LibraryState() override;

    const Library &content() const { return m_content; }
    /// Null when there is no such chat. What it points to may move with the next change of the library, and so with
    /// each wait: ask again, or keep a copy.
    const ThreadInfo *chat(const QUuid &id) const;
    const ThreadInfo *currentChat() const { return chat(m_content.current); }

    /// The content, for a change that more than one chat can notice. Views hear of it when the event loop runs next, so
    /// many changes are one for them.
    Library &change();
    /// The same for a change that leaves `threads` alone, which spares the lists a walk over all chats.
    Library &changeOutsideChats();
    /// A chat, for a change of itself alone. Null when there is no such chat, and valid as long as that of chat().
    ThreadInfo *changeChat(const QUuid &id);

    /// Reads the file, unless that has been done. True when the library is open then. Else the user knows why, the file
    /// stays as it is, because nothing is saved, and it can be tried again.
    Task<bool> load();
    /// The same where nobody waits for it.
    void loadSoon();
    bool isOpen() const { return m_writer != nullptr; }
    bool isLoading() const { return m_isLoading; }

    /// True when the content is safe on disk. It waits for that: where nobody needs the answer, saveSoon() is better.
    [[nodiscard]] bool save();
    /// Saves while the program goes on, once for all changes of an event. A library that is still closed is saved when
    /// it opens.
    void saveSoon();
    /// The same within some seconds, together with what else changes until then. Where a save takes long, it is later.
    void saveLater();

    /// Called on a copy of the content before it is saved.
    using Addition = std::function<void(Library &copy)>;
    void addWhenSaving(const Addition &addition) { m_additions.append(addition); }

signals:
    /// `threads` may have changed. Emitted just before `changed`.
    void chatsChanged();
    void changed();
    void chatChanged(const QUuid &id);
    void isLoadingChanged();
    /// The content has come from the file.
    void opened();
    /// Something about the file has gone wrong, in the sentence that the user reads.
    void failed(const QString &sentence);
    /// What failed() has said with this sentence is over.
    void recovered(const QString &sentence);

private:
    void hear(const Problem &problem) override { emit failed(problem.sentence()); }
    Task<> read();
    Library contentToSave() const;
    void finishEvent();
    void finishEventSoon();

    KeyStore &m_keys;
    std::future<void> m_endOfUsingKeys;
    Library m_content;
    QList<Addition> m_additions;
    QSet<QUuid> m_changedChats;
    bool m_haveChatsChanged = false;
    bool m_hasChanged = false;
    bool m_isToBeSaved = false;
    bool m_isFinishing = false;
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(LibraryState, bool, m_isLoading, false, &LibraryState::isLoadingChanged)
    std::unique_ptr<LibraryWriter> m_writer;
    /// Runs until what saveLater() was called for is saved.
    QTimer m_later;
    Scope m_work{*this};
};
