#include "workspace/core/Composer.h"

#include "workspace/core/CurrentProject.h"
#include "workspace/core/LibraryState.h"
#include "workspace/core/Turn.h"
#include "workspace/core/WindowState.h"

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr qsizetype mostAttachments = 6;

Composer::Composer(LibraryState &library, WindowState &window, CurrentProject &project, Turn &turn)
    : m_library(library)
    , m_window(window)
    , m_project(project)
    , m_turn(turn)
{
    connect(&m_message, &Draft::textChanged, this, [this] {
        sendAfterImport({});
        m_library.saveLater();
        emit draftChanged();
    });
    library.addWhenSaving([this](Library &copy) {
        storeDraft(copy);
        if (m_pendingImports.isEmpty())
            return;
        const auto isPending = [this](const Source &source) { return m_pendingImports.contains(source.id); };
        for (ThreadInfo &chat : copy.threads)
            chat.pendingSources.removeIf(isPending);
        for (NewDraft &draft : copy.newDrafts)
            draft.sources.removeIf(isPending);
    });
}

void Composer::prefill(const QString &text)
{
    setDraft(text);
    emit focusRequested();
}

void Composer::setAttachments(const QList<Source> &attachments)
{
    // One that has been read replaces its placeholder under the same id.
    if (!std::ranges::equal(attachments, m_attachments, {}, &Source::id, &Source::id))
        sendAfterImport({});
    m_attachments = attachments;
    m_library.saveLater();
    emit attachmentsChanged();
}

bool Composer::attach(const Source &source)
{
    if (m_attachments.size() >= mostAttachments) {
        m_window.setError(u"Attach up to six sources per message."_s);
        return false;
    }
    setAttachments(m_attachments + QList{source});
    emit focusRequested();
    return true;
}

// Returns std::nullopt when the list has no source with this id.
static std::optional<QList<Source>> withReplacement(
    QList<Source> sources, const QUuid &id, const std::optional<Source> &replacement)
{
    const qsizetype index = std::ranges::find(std::as_const(sources), id, &Source::id) - sources.cbegin();
    if (index == sources.size())
        return std::nullopt;
    if (replacement) {
        sources[index] = *replacement;
        sources[index].id = id;
    } else {
        sources.remove(index);
    }
    return sources;
}

void Composer::replaceSource(QUuid id, const std::optional<Source> &replacement)
{
    if (const auto sources = withReplacement(m_attachments, id, replacement))
        setAttachments(*sources);
    // By index, because a change may move the list.
    for (qsizetype index = 0; index < m_library.content().threads.size(); ++index) {
        const ThreadInfo &chat = m_library.content().threads[index];
        if (const auto sources = withReplacement(chat.pendingSources, id, replacement))
            m_library.changeChat(chat.id)->pendingSources = *sources;
    }
    for (NewDraft &draft : m_library.changeOutsideChats().newDrafts)
        draft.sources = withReplacement(draft.sources, id, replacement).value_or(draft.sources);
}

void Composer::setPendingImports(const QSet<QUuid> &attachments)
{
    m_pendingImports = attachments;
    emit pendingImportsChanged();
}

void Composer::sendAfterImport(const std::function<void()> &send)
{
    const bool wasWaiting = sendsAfterImport();
    m_sendAfterImport = send;
    if (sendsAfterImport() != wasWaiting)
        emit sendsAfterImportChanged();
}

void Composer::sendIfRead()
{
    if (!sendsAfterImport() || preparingSources())
        return;
    const std::function<void()> send = m_sendAfterImport;
    sendAfterImport({});
    send();
}

bool Composer::preparingSources() const
{
    return std::ranges::any_of(
        m_attachments, [this](const Source &source) { return m_pendingImports.contains(source.id); });
}

void Composer::keepDraft()
{
    m_message.keepSelection(m_project.context());
    // Tells those who watch the chat.
    m_library.changeChat(m_library.content().current);
    storeDraft(m_library.changeOutsideChats());
}

void Composer::storeDraft(Library &library) const
{
    const auto chat = std::ranges::find(library.threads, library.current, &ThreadInfo::id);
    if (chat != library.threads.end()) {
        chat->pendingSources = m_attachments;
        chat->pendingDraft = draft();
        return;
    }
    library.newDrafts.removeIf([this](const NewDraft &draft) { return draft.folder == m_project.folder(); });
    if (!draft().isEmpty() || !m_attachments.isEmpty())
        library.newDrafts.append({m_project.folder(), draft(), m_attachments});
}

void Composer::restoreDraft()
{
    NewDraft kept;
    if (const ThreadInfo *chat = m_library.currentChat()) {
        kept = {.text = chat->pendingDraft, .sources = chat->pendingSources};
    } else {
        const QList<NewDraft> &drafts = m_library.content().newDrafts;
        const auto found = std::ranges::find(drafts, m_project.folder(), &NewDraft::folder);
        if (found != drafts.end())
            kept = *found;
    }
    setAttachments(kept.sources);
    m_message.restore(m_project.context(), kept.text);
}

void Composer::forgetDraft(const QUrl &folder)
{
    m_library.changeOutsideChats().newDrafts.removeIf([&](const NewDraft &draft) { return draft.folder == folder; });
}

void Composer::selectCodeModel(ChatModel model, bool adultConfirmed)
{
    if (m_turn.isRunning() || model == codeModel() || (model == ChatModel::uncensored && !adultConfirmed))
        return;
    m_turn.endAgent();
    m_codeEfforts[codeModel()] = effort();
    m_codeModel = model;
    m_effort = m_codeEfforts.value(model, firstEffort);
}

void Composer::changeEffort(Effort effort)
{
    if (m_turn.isRunning() || effort == m_effort || !detailsOf(codeModel()).efforts.contains(effort))
        return;
    m_effort = effort;
}
