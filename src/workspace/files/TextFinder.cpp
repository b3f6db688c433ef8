#include "workspace/files/TextFinder.h"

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
    if (m_query.isEmpty())
        return {};
    if (!hasHits())
        return u"0 of 0"_s;
    const qsizetype index = hitsBefore(int(m_selection.start));
    if (m_selection == CodeSource::Span{m_hits.value(index), m_hits.value(index) + m_query.size()})
        return u"%1 of %2"_s.arg(index + 1).arg(m_hits.size());
    return m_hits.size() == 1 ? u"1 match"_s : u"%1 matches"_s.arg(m_hits.size());
}

void TextFinder::noteSelection(int start, int end)
{
    m_selection = {start, end};
    emit changed();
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
    m_isCounting = true;
    m_hits = co_await inBackground(hitsIn, m_source.text(), m_query);
    m_isCounting = false;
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
    const int hit = m_hits[(index + m_hits.size()) % m_hits.size()];
    emit found(hit, hit + int(m_query.size()));
}
