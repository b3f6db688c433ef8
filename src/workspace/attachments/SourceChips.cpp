#include "workspace/attachments/SourceChips.h"

#include "workspace/attachments/SourceReview.h"
#include "workspace/core/Core.h"

SourceChips::SourceChips(Core &core, SourceReview &review) : m_core(core), m_review(review)
{
    connect(&core.composer, &Composer::attachmentsChanged, this, &SourceChips::showDraft);
    connect(&core.composer, &Composer::pendingImportsChanged, this, &SourceChips::showDraft);
}

void SourceChips::showDraft()
{
    const bool hadAny = draftHasAny();
    m_ofDraft.rearrange(SourceRow::of(m_core.composer.attachments(), m_core.composer.pendingImports()));
    if (draftHasAny() != hadAny)
        emit draftHasAnyChanged();
}

QList<Source> SourceChips::sourcesOf(const QUuid &line) const
{
    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat)
        return {};
    const auto found = std::ranges::find(chat->lines, line, &Line::id);
    return found == chat->lines.end() ? QList<Source>() : found->sources;
}

QAbstractItemModel *SourceChips::ofLine(const QUuid &line) const
{
    auto *chips = new RecordList<SourceRow>;
    chips->reset(SourceRow::of(sourcesOf(line)));
    return chips;
}

void SourceChips::reviewInDraft(int index)
{
    const auto isEmptyPlaceholder = [this](const Source &source) {
        return source.thumbnail.isEmpty() && m_core.composer.pendingImports().contains(source.id);
    };
    QList<Source> sources = m_core.composer.attachments();
    if (index < 0 || index >= sources.size())
        return;
    const Source clicked = sources[index];
    sources.removeIf(isEmptyPlaceholder);
    m_review.open(clicked, sources, true);
}

void SourceChips::reviewInLine(const QUuid &line, int index)
{
    const QList<Source> sources = sourcesOf(line);
    if (index >= 0 && index < sources.size())
        m_review.open(sources[index], sources);
}
