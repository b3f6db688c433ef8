#pragma once

#include "engine/library/Vault.h"

#include <QHash>
#include <QMutex>
#include <QObject>
#include <QThreadPool>

#include <atomic>
#include <chrono>

/// Writes the library to its file, always as a whole, on a thread of its own.
class LibraryWriter : public QObject
{
    Q_OBJECT

public:
    explicit LibraryWriter(const Vault &vault);
    /// Waits until everything is written.
    ~LibraryWriter() override;

    /// Encodes a library that was just read, so that the first save is as quick as the others.
    void prepare(const Library &library);

    /// Returns when the library is on the disk, or with false when the disk refuses.
    bool save(const Library &library);
    /// Returns at once. A newer library replaces one that still waits to be written.
    void saveSoon(const Library &library);
    /// How long the latest save has kept the disk busy.
    std::chrono::milliseconds duration() const { return m_duration; }

signals:
    /// The file holds what it held before.
    void failed(const QString &sentence);
    /// The file is up to date again, so what failed() has said last is over.
    void recovered(const QString &sentence);

private:
    // The JSON of a chat, for as long as the chat stays the same. The texts of the library are shared with this copy,
    // so an unchanged chat is recognised at once, and a save encodes little more than the chat that has grown.
    template <class Chat>
    struct Encoded
    {
        Chat chat;
        QByteArray json;
    };
    template <class Chat>
    using EncodedChats = QHash<QUuid, Encoded<Chat>>;

    template <class Chat>
    static QList<QByteArray> encode(const QList<Chat> &chats, EncodedChats<Chat> &known);
    std::optional<Library> takeNewest();
    void writeNewest();
    bool write(const Library &library);
    /// Empty when it can't be read.
    QByteArray nonceOfFile() const;
    bool isReplaced() const;
    void replaceFile(const Library &library);

    const Vault m_vault;
    std::atomic<std::chrono::milliseconds> m_duration{};

    QMutex m_mutex;
    std::optional<Library> m_newest;

    // One save at a time uses these.
    bool m_isFirst;
    /// The file begins with one of these unless somebody else has written it: a save that fails can have replaced it.
    QByteArrayList m_ownNonces;
    QString m_failure;
    EncodedChats<ThreadInfo> m_threads;
    EncodedChats<Conversation> m_conversations;

    /// One thread, so what is saved later is written later.
    QThreadPool m_thread;
};
