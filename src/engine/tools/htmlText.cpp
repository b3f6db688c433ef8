#include "engine/tools/htmlText.h"

#include <algorithm>
#include <array>

namespace {
/// An element whose content is not for reading.
struct UnreadElement
{
    QStringView start;
    QStringView end;
    /// False once a search for its end has failed, so that the next start doesn't search the rest of the page again.
    bool canEnd = true;

    /// How much of the text is this element. 0 when the text doesn't begin with a whole one.
    qsizetype lengthAt(QStringView text);
};
}

static bool beginsWithWord(QStringView text)
{
    if (text.isEmpty())
        return false;
    const char32_t first =
        text.size() > 1 && text[0].isHighSurrogate() ? QChar::surrogateToUcs4(text[0], text[1]) : text[0].unicode();
    return QChar::isLetterOrNumber(first) || first == u'_';
}

qsizetype UnreadElement::lengthAt(QStringView text)
{
    if (!canEnd || !text.startsWith(start, Qt::CaseInsensitive) || beginsWithWord(text.sliced(start.size())))
        return 0;
    const qsizetype content = text.indexOf(u'>');
    const qsizetype contentEnd = content < 0 ? -1 : text.indexOf(end, content, Qt::CaseInsensitive);
    canEnd = contentEnd >= 0;
    return canEnd ? contentEnd + end.size() : 0;
}

static QString withoutUnreadElements(QStringView html)
{
    std::array<UnreadElement, 3> elements{{{u"<script", u"</script>"}, {u"<style", u"</style>"}, {u"<svg", u"</svg>"}}};
    QString rest;
    rest.reserve(html.size());
    qsizetype copied = 0;
    for (qsizetype at = html.indexOf(u'<'); at >= 0; at = html.indexOf(u'<', std::max(at + 1, copied))) {
        for (UnreadElement &element : elements) {
            if (const qsizetype length = element.lengthAt(html.sliced(at))) {
                rest += html.sliced(copied, at - copied);
                copied = at + length;
            }
        }
    }
    return rest += html.sliced(copied);
}

// The character that the text begins with, and how long it is as written.
static std::pair<QChar, qsizetype> firstDecoded(QStringView text)
{
    static constexpr std::array<std::pair<QStringView, QChar>, 3> entities{
        {{u"&lt;", u'<'}, {u"&gt;", u'>'}, {u"&amp;", u'&'}}};
    if (text[0] == u'&') {
        for (const auto &[entity, character] : entities) {
            if (text.startsWith(entity))
                return {character, entity.size()};
        }
    }
    return {text[0], 1};
}

QString htmlText(const QString &html)
{
    // A pass of its own, because a tag or an entity can stand around such an element.
    const QString page = withoutUnreadElements(html);
    const qsizetype lastTagEnd = page.lastIndexOf(u'>');
    QString text;
    text.reserve(page.size());
    for (qsizetype at = 0; at < page.size();) {
        const bool isTag = page[at] == u'<' && at < lastTagEnd && page[at + 1] != u'>';
        if (isTag || page[at].isSpace()) {
            if (!text.endsWith(u' '))
                text += u' ';
            at = (isTag ? page.indexOf(u'>', at) : at) + 1;
        } else {
            const auto [character, length] = firstDecoded(QStringView(page).sliced(at));
            text += character;
            at += length;
        }
    }
    return text;
}
