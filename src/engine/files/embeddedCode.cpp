#include "engine/files/embeddedCode.h"

#include "engine/files/TokenScanner.h"

#include <optional>
#include <vector>

namespace {
/// Finds the elements of one name from left to right. It remembers where it has searched in vain, or a text of
/// unclosed tags would be read to its end from each of them.
class ElementFinder
{
public:
    struct Element
    {
        CodeSource::Span content;
        qsizetype end = 0;
    };

    ElementFinder(QStringView markup, QStringView name) : m_markup(markup), m_name(name) {}

    /// `start` is at a "<".
    std::optional<Element> elementAt(qsizetype start)
    {
        const qsizetype nameEnd = start + 1 + m_name.size();
        if (!hasName(start + 1) || m_scanner.isWord(nameEnd))
            return std::nullopt;
        const std::optional<qsizetype> content = endOfOpeningTag(nameEnd);
        return content ? closedFrom(*content) : std::nullopt;
    }

private:
    bool hasName(qsizetype index) const { return m_markup.sliced(index).startsWith(m_name, Qt::CaseInsensitive); }

    std::optional<qsizetype> endOfOpeningTag(qsizetype index)
    {
        // An earlier tag that came this way had no end, or the search would now be behind its element.
        for (; index < m_markup.size() && !m_isPassed[index]; ++index) {
            m_isPassed[index] = true;
            const QChar sign = m_markup[index];
            if (sign == u'>')
                return index + 1;
            if (sign == u'"' || sign == u'\'')
                index = m_markup.indexOf(sign, index + 1);
            if (index < 0)
                break;
        }
        return std::nullopt;
    }

    std::optional<Element> closedFrom(qsizetype content)
    {
        for (qsizetype index = content; index < m_unclosedFrom; ++index) {
            if (m_markup[index] != u'<' || !m_markup.sliced(index).startsWith(u"</") || !hasName(index + 2))
                continue;
            const qsizetype last = m_scanner.afterSpaces(index + 2 + m_name.size());
            if (m_markup.sliced(last).startsWith(u'>'))
                return Element{{content, index}, last + 1};
        }
        m_unclosedFrom = std::min(m_unclosedFrom, content);
        return std::nullopt;
    }

    const QStringView m_markup, m_name;
    const TokenScanner m_scanner{m_markup};
    /// Where an opening tag has been read, outside its quotes.
    std::vector<bool> m_isPassed = std::vector<bool>(m_markup.size());
    /// No closing tag begins here or later.
    qsizetype m_unclosedFrom = m_markup.size();
};
}

QList<EmbeddedCode> embeddedCode(QStringView markup)
{
    TokenScanner scanner(markup);
    ElementFinder scripts(markup, u"script"), styles(markup, u"style");
    QList<EmbeddedCode> found;
    for (qsizetype start = markup.indexOf(u'<'), next = 0; start >= 0; start = markup.indexOf(u'<', next)) {
        if (const auto script = scripts.elementAt(start)) {
            found.append({script->content, false});
            next = script->end;
        } else if (const auto style = styles.elementAt(start)) {
            found.append({style->content, true});
            next = style->end;
        } else {
            next = std::max(scanner.markupComment(start), start + 1);
        }
    }
    return found;
}
