#include "workspace/files/TextFinder.h"

#include "base/CodeSource.h"
#include "base/inBackground.h"

#include <QStringMatcher>

#include <algorithm>

using namespace Qt::StringLiterals;

static QList<int> hitsIn(const QString &text, const QString &query)
{
    QList<int> hits;
    if (query.isEmpty())
        return hits;
    const QStringMatcher matcher(query, Qt::CaseInsensitive);
    for (qsizetype hit = matcher.indexIn(text); hit >= 0; hit = matcher.indexIn(text, hit + query.size()))
        hits.append(int(hit));
    return hits;
}

TextFinder::TextFinder(const CodeSource &source, ProblemListener &listener) : m_source(source), m_work(listener)
{
    connect(&source, &CodeSource::replaced, this, [this] {
        if (!m_query.isEmpty())
            m_work.restart(u"search"_s, countAgain());
    });
}

QString TextFinder::status() const
{
    return m_query.isEmpty() ? QString() : u"%1 of %2"_s.arg(hasHits() ? m_current + 1 : 0).arg(m_hits.size());
}

void TextFinder::find(const QString &query, int position)
{
    m_query = query;
    m_work.restart(u"search"_s, search(position));
}

Task<> TextFinder::search(int position)
{
    co_await countAgain();
    next(position);
}

// It selects nothing: the user may be reading elsewhere when the file changes.
Task<> TextFinder::countAgain()
{
    const int former = m_hits.value(m_current);
    m_isCounting = true;
    m_hits = co_await inBackground(hitsIn, m_source.text(), m_query);
    m_isCounting = false;
    m_current = std::min(hitsBefore(former), m_hits.size() - 1);
    emit changed();
}

void TextFinder::next(int position)
{
    goTo(hitsBefore(position));
}

void TextFinder::previous(int position)
{
    goTo(hitsBefore(position) - 1);
}

qsizetype TextFinder::hitsBefore(int position) const
{
    return std::ranges::lower_bound(m_hits, position) - m_hits.begin();
}

void TextFinder::goTo(qsizetype index)
{
    if (m_isCounting || !hasHits())
        return;
    m_current = (index + m_hits.size()) % m_hits.size();
    emit changed();
    emit found(m_hits[m_current], m_hits[m_current] + int(m_query.size()));
}
