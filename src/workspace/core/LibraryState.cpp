#include "workspace/core/LibraryState.h"

#include "base/inBackground.h"
#include "base/Problem.h"
#include "base/Signal.h"
#include "base/Timing.h"
#include "engine/library/LibraryWriter.h"
#include "platform/KeyStore.h"

#include <QScopeGuard>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

LibraryState::LibraryState(KeyStore &keys) : m_keys(keys)
{
    m_later.setSingleShot(true);
    connect(&m_later, &QTimer::timeout, this, &LibraryState::saveSoon);
}

LibraryState::~LibraryState()
{
    m_keys.close();
    // A load that was given up still uses the keys for a moment, and their owner may end next.
    if (m_endOfUsingKeys.valid())
        m_endOfUsingKeys.wait();
}

const ThreadInfo *LibraryState::chat(const QUuid &id) const
{
    const auto chat = std::ranges::find(m_content.threads, id, &ThreadInfo::id);
    return chat == m_content.threads.end() ? nullptr : &*chat;
}

Library &LibraryState::change()
{
    m_haveChatsChanged = true;
    return changeOutsideChats();
}

Library &LibraryState::changeOutsideChats()
{
    m_hasChanged = true;
    finishEventSoon();
    return m_content;
}

ThreadInfo *LibraryState::changeChat(const QUuid &id)
{
    const ThreadInfo *found = chat(id);
    if (!found)
        return nullptr;
    m_changedChats.insert(id);
    finishEventSoon();
    return &m_content.threads[found - m_content.threads.constData()];
}

void LibraryState::finishEventSoon()
{
    if (!std::exchange(m_isFinishing, true))
        QMetaObject::invokeMethod(this, &LibraryState::finishEvent, Qt::QueuedConnection);
}

void LibraryState::finishEvent()
{
    m_isFinishing = false;
    const QSet<QUuid> chats = std::exchange(m_changedChats, {});
    if (std::exchange(m_haveChatsChanged, false))
        emit chatsChanged();
    if (std::exchange(m_hasChanged, false))
        emit changed();
    for (const QUuid &id : chats)
        emit chatChanged(id);
    if (isOpen() && std::exchange(m_isToBeSaved, false)) {
        m_later.stop();
        m_writer->saveSoon(contentToSave());
    }
}

// The promise is kept when it is dropped.
static std::pair<Vault, Library> openVault(KeyStore *keys, std::shared_ptr<std::promise<void>> useOfKeys)
{
    const Vault vault = Vault::open(*keys);
    // The file may lie where a look never ends.
    useOfKeys.reset();
    return {vault, vault.load()};
}

Task<bool> LibraryState::load()
{
    if (isLoading())
        co_await Signal(this, &LibraryState::isLoadingChanged);
    else if (!isOpen())
        co_await read();
    co_return isOpen();
}

void LibraryState::loadSoon()
{
    const auto load = [](LibraryState *library) -> Task<> { co_await library->load(); };
    m_work.start(load(this));
}

// Nearly always nothing has begun meanwhile. Then none of thousands of chats is copied.
template <class Chat>
static QList<Chat> newestFirst(const QList<Chat> &newer, const QList<Chat> &older)
{
    return newer.isEmpty() ? older : newer + older;
}

// Where the user has written anew, the older text is kept: that for a new chat of a project in a chat of its own,
// because the newer one may be on its way to the model, and that for a conversation above the newer one.
static void joinDrafts(Library &stored, const Library &meanwhile)
{
    for (const NewDraft &newer : meanwhile.newDrafts) {
        const auto older = std::ranges::find(stored.newDrafts, newer.folder, &NewDraft::folder);
        if (older == stored.newDrafts.end())
            continue;
        if (*older != newer) {
            // Without a project it is listed only when it is pinned.
            stored.threads.prepend({.folder = older->folder,
                .pinned = older->folder.isEmpty(),
                .pendingDraft = older->text,
                .pendingSources = older->sources});
        }
        stored.newDrafts.erase(older);
    }
    stored.newDrafts = meanwhile.newDrafts + stored.newDrafts;
    for (const auto &[id, newer] : meanwhile.conversationDrafts.asKeyValueRange()) {
        QString &text = stored.conversationDrafts[id];
        text = text.isEmpty() || text == newer ? newer : text + u"\n\n"_s + newer;
    }
}

// A library can open late, because the keyring was locked at the start. The user may have begun to work meanwhile.
static Library joined(Library stored, const Library &meanwhile)
{
    joinDrafts(stored, meanwhile);
    stored.threads = newestFirst(meanwhile.threads, stored.threads);
    stored.conversations = newestFirst(meanwhile.conversations, stored.conversations);
    stored.scheduled += meanwhile.scheduled;
    // Without the stored account the backend has given one to a guest.
    if (!stored.account)
        stored.account = meanwhile.account;
    for (const QUrl &folder : meanwhile.projectFolders) {
        stored.removedProjects.remove(folder);
        stored.projectFolders.removeAll(folder);
    }
    stored.projectFolders = meanwhile.projectFolders + stored.projectFolders;
    stored.removedProjects += meanwhile.removedProjects;
    stored.projectNames.insert(meanwhile.projectNames);
    // What was allowed in a folder before counts, as long as it is the same folder.
    for (auto [path, permission] : meanwhile.projectPermissions.asKeyValueRange()) {
        if (!stored.projectPermissions.value(path).matches(path))
            stored.projectPermissions[path] = permission;
    }
    return stored;
}

// The window takes no input meanwhile, and the keyring's question can lie behind it or never come.
static Task<> explainWaiting(const std::future<void> &endOfUsingKeys)
{
    co_await delay(5s);
    // A large file or a slow disk takes its time too.
    if (endOfUsingKeys.wait_for(0s) == std::future_status::timeout)
        throw Problem(u"Your chats are not open yet. Your keyring may be asking for its password."_s);
}

Task<> LibraryState::read()
{
    m_isLoading = true;
    const auto end = qScopeGuard([this] { m_isLoading = false; });
    auto useOfKeys = std::make_shared<std::promise<void>>();
    m_endOfUsingKeys = useOfKeys->get_future();
    Scope explanation(*this);
    explanation.start(explainWaiting(m_endOfUsingKeys));
    try {
        const auto [vault, stored] = co_await inBackground(&openVault, &m_keys, std::move(useOfKeys));
        m_writer = std::make_unique<LibraryWriter>(vault);
        m_writer->prepare(stored);
        // The writer tells from two threads. The queue keeps the order.
        connect(m_writer.get(), &LibraryWriter::failed, this, &LibraryState::failed, Qt::QueuedConnection);
        connect(m_writer.get(), &LibraryWriter::recovered, this, &LibraryState::recovered, Qt::QueuedConnection);
        change() = joined(stored, contentToSave());
        emit opened();
    } catch (const Problem &problem) {
        emit failed(problem.sentence());
    }
}

Library LibraryState::contentToSave() const
{
    Library copy = m_content;
    for (const Addition &add : m_additions)
        add(copy);
    return copy;
}

bool LibraryState::save()
{
    m_isToBeSaved = false;
    m_later.stop();
    return isOpen() && m_writer->save(contentToSave());
}

void LibraryState::saveSoon()
{
    m_isToBeSaved = true;
    finishEventSoon();
}

void LibraryState::saveLater()
{
    // What is shown while the file is read comes from there.
    if (isLoading() || m_later.isActive())
        return;
    // Each save writes the whole library, which must not keep the disk busy.
    const std::chrono::milliseconds pause = isOpen() ? 100 * m_writer->duration() : 0ms;
    m_later.start(std::clamp<std::chrono::milliseconds>(pause, 10s, 2min));
}
