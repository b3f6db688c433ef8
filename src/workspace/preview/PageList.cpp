#include "workspace/preview/PageList.h"

#include "base/inBackground.h"
#include "engine/site/Site.h"

void PageList::setEntry(const QString &file)
{
    m_entry = file;
    m_paths.reset();
    m_work.stop();
    m_work.start(find());
    emit changed();
}

void PageList::setQuery(const QString &text)
{
    if (std::exchange(m_query, text) != text)
        emit changed();
}

QStringList PageList::matching() const
{
    return m_paths.value_or(QStringList()).filter(m_query, Qt::CaseInsensitive);
}

void PageList::submit()
{
    if (isFinding())
        m_submitted = m_query;
    else if (const QStringList paths = matching(); !paths.isEmpty())
        emit chosen(paths.first());
}

Task<> PageList::find()
{
    const QStringList paths = co_await inBackground(&Site::pages, m_entry);
    m_paths = paths;
    emit changed();
    if (m_submitted == m_query)
        submit();
}
