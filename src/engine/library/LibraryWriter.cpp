/*
 * Seals the library as one JSON text and replaces the file with it. saveSoon() leaves the newest
 * library in m_newest for the writer's thread, while save() withdraws it, waits for that thread
 * and then writes on the caller's own. Both end in write(), which turns exceptions into signals,
 * and replaceFile(), which joins the cached JSON of the chats with the rest. The nonce at the
 * start of the file tells whether it is still the one written here.
 */
#include "engine/library/LibraryWriter.h"

#include "base/JsonWriter.h"
#include "base/Problem.h"
#include "platform/Crypto.h"
#include "platform/FileReplacement.h"

using namespace Qt::StringLiterals;

// m_vault is declared before m_ownNonces, so it is already set when nonceOfFile() reads the path
// from it.
LibraryWriter::LibraryWriter(const Vault &vault) : m_vault(vault), m_isFirst(vault.isNew), m_ownNonces{nonceOfFile()}
{
    m_thread.setMaxThreadCount(1);
}

LibraryWriter::~LibraryWriter()
{
    m_thread.waitForDone();
}

void LibraryWriter::prepare(const Library &library)
{
    // On the writer's thread, because no lock guards the two maps that encode() fills.
    m_thread.start([this, library] {
        encode(library.threads, m_threads);
        encode(library.conversations, m_conversations);
    });
}

void LibraryWriter::saveSoon(const Library &library)
{
    const QMutexLocker lock(&m_mutex);
    // With one that waits already, its writing is still to begin.
    if (!std::exchange(m_newest, library))
        m_thread.start([this] { writeNewest(); });
}

bool LibraryWriter::save(const Library &library)
{
    // Withdrawn before the wait, so that a job still queued finds nothing and an older library
    // isn't written needlessly. After the wait no job uses the maps or nonces, as long as no other
    // thread calls saveSoon() meanwhile.
    takeNewest();
    m_thread.waitForDone();
    return write(library);
}

std::optional<Library> LibraryWriter::takeNewest()
{
    // The lock covers only the exchange, so saveSoon() never waits for the disk.
    const QMutexLocker lock(&m_mutex);
    return std::exchange(m_newest, std::nullopt);
}

void LibraryWriter::writeNewest()
{
    // It is gone when save() has been faster.
    if (const std::optional<Library> newest = takeNewest())
        write(*newest);
}

bool LibraryWriter::write(const Library &library)
{
    const auto start = std::chrono::steady_clock::now();
    try {
        replaceFile(library);
        m_duration = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start);
        // Emptying m_failure makes recovered() come once after a failure, and not after each later
        // save.
        if (!m_failure.isEmpty())
            emit recovered(std::exchange(m_failure, {}));
        return true;
    } catch (const std::exception &error) {
        m_failure = "Couldn't save history. " + QString::fromUtf8(error.what());
        emit failed(m_failure);
        return false;
    }
}

template <class Chat>
QList<QByteArray> LibraryWriter::encode(const QList<Chat> &chats, EncodedChats<Chat> &known)
{
    QList<QByteArray> texts;
    EncodedChats<Chat> current;
    for (const Chat &chat : chats) {
        // An unknown id gives an empty entry, which is then encoded. Chats that are no longer in
        // the list stay behind in `known` and are dropped when `current` replaces it.
        Encoded<Chat> encoded = known.take(chat.id);
        if (encoded.json.isEmpty() || encoded.chat != chat) {
            encoded = {chat, toJson(chat)};
            // It has grown in leaps, and would keep half as much again for nothing.
            encoded.json.squeeze();
        }
        texts.append(encoded.json);
        current.insert(chat.id, std::move(encoded));
    }
    known = std::move(current);
    return texts;
}

QByteArray LibraryWriter::nonceOfFile() const
{
    QFile file(m_vault.file);
    return file.open(QFile::ReadOnly) ? file.read(Crypto::nonceSize) : QByteArray();
}

// A missing or unreadable file doesn't count as replaced, nor does any file while no nonce of our
// own is known.
bool LibraryWriter::isReplaced() const
{
    const bool isKnown = !m_ownNonces.value(0).isEmpty();
    const QByteArray nonce = nonceOfFile();
    return isKnown && !nonce.isEmpty() && !m_ownNonces.contains(nonce);
}

void LibraryWriter::replaceFile(const Library &library)
{
    // The user has put back a copy, or its disk has come late. What began without it is worth less.
    if (m_isFirst ? m_vault.hasFile() : isReplaced())
        throw Problem(u"There is another one now. Start Brindlark again to open it."_s);
    m_isFirst = false;

    Library rest = library;
    rest.threads.clear();
    rest.conversations.clear();
    const QByteArray others = toJson(rest);
    // Without the closing brace, because the remainder of `others` brings it. From
    // {"threads":[],"pinned":1} the part ,"pinned":1} would be left to follow the chats.
    const QByteArray begin = "{\"threads\":[]";
    Q_ASSERT(others.startsWith(begin));

    Crypto::Sealing sealing(m_vault.key);
    FileReplacement file(m_vault.file);
    file.write(sealing.nonce());
    const auto writeList = [&](const QByteArray &start, const QList<QByteArray> &texts) {
        file.write(sealing.add(start));
        for (const QByteArray &text : texts) {
            // Compares addresses, not contents, so a text equal to the first one still gets its
            // comma.
            if (&text != &texts.first())
                file.write(sealing.add(","));
            file.write(sealing.add(text));
        }
    };
    writeList("{\"threads\":[", encode(library.threads, m_threads));
    writeList("],\"conversations\":[", encode(library.conversations, m_conversations));
    file.write(sealing.add("]" + others.mid(begin.size())));
    file.write(sealing.tag());
    // Noted before commit(), which can fail with the new file already in place. The next save
    // would otherwise take our own file for a foreign one. After a success only this nonce is
    // needed.
    m_ownNonces.append(sealing.nonce());
    file.commit();
    m_ownNonces = {sealing.nonce()};
}
