#include "engine/attachments/linksIn.h"

#include <array>

using namespace Qt::StringLiterals;

// The length of "http://", "https://" or "www." at this index. 0 for anything else, and in the middle of a name.
static qsizetype prefixAt(qsizetype index, QStringView text)
{
    if (text[index] != u'h' && text[index] != u'w')
        return 0;
    const QChar before = index > 0 ? text[index - 1] : u' ';
    if (before.unicode() < 128 && before.isLetterOrNumber())
        return 0;
    const QStringView rest = text.sliced(index);
    if (rest.startsWith(u"www."))
        return QStringView(u"./@-").contains(before) ? 0 : 4;
    return rest.startsWith(u"https://") ? 8 : rest.startsWith(u"http://") ? 7 : 0;
}

// A bracket that the link has not opened ends it, as in `[owls](https://example.org/owls), too`.
static QStringView wordAtStart(QStringView text)
{
    std::array<qsizetype, 3> openCounts{};
    qsizetype length = 0;
    for (const QChar character : text) {
        if (character.isSpace() || QStringView(u"<>\"`").contains(character))
            break;
        if (const qsizetype kind = QStringView(u"([{").indexOf(character); kind >= 0)
            ++openCounts[kind];
        if (const qsizetype kind = QStringView(u")]}").indexOf(character); kind >= 0 && --openCounts[kind] < 0)
            break;
        ++length;
    }
    return text.first(length);
}

// The marks of Markdown's emphasis count too.
static bool isFinalPunctuation(QChar character)
{
    return character.unicode() < 128 ? QStringView(u".,:;!?'*_~").contains(character) : character.isPunct();
}

QStringList linksIn(QStringView text)
{
    QStringList links;
    for (qsizetype index = 0; index < text.size(); ++index) {
        const qsizetype prefix = prefixAt(index, text);
        if (prefix == 0)
            continue;
        QStringView link = wordAtStart(text.sliced(index));
        index += link.size() - 1;
        while (link.size() > prefix && isFinalPunctuation(link.back()))
            link.chop(1);
        if (link.size() > prefix)
            links.append(link.startsWith(u'w') ? u"http://"_s + link.toString() : link.toString());
    }
    return links;
}
