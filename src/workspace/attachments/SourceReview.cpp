#include "workspace/attachments/SourceReview.h"

#include "base/toVariant.h"
#include "workspace/attachments/ShownSource.h"
#include "workspace/attachments/SourceImports.h"
#include "workspace/core/Core.h"

void SourceReview::open(const Source &first, const QList<Source> &among, bool isOfDraft)
{
    const auto found = std::ranges::find(among, first.id, &Source::id);
    m_items = found == among.end() ? QList{first} : among;
    m_index = found == among.end() ? 0 : int(found - among.begin());
    m_isOfDraft = isOfDraft;
    m_isOpen = true;
    emit changed();
    emit isOpenChanged();
}

void SourceReview::close()
{
    if (!std::exchange(m_isOpen, false))
        return;
    emit isOpenChanged();
    if (m_isOfDraft)
        m_core.composer.requestFocus();
}

QVariant SourceReview::shown() const
{
    return toVariant(ShownSource::of(m_items.value(m_index)));
}

void SourceReview::step(int distance)
{
    if (m_index + distance < 0 || m_index + distance >= count())
        return;
    m_index += distance;
    emit changed();
}

void SourceReview::removeShown()
{
    if (!m_isOpen || !m_isOfDraft)
        return;
    close();
    m_imports.removeAttachment(m_items[m_index].id);
}
