#include "engine/replies/StyledText.h"

#include <QHash>
#include <QRegularExpression>

#include <md4c-html.h>
#include <md4c.h>

#include <algorithm>

using namespace Qt::StringLiterals;

// md4c's list of the names can only be reached through its HTML renderer, which escapes four of them again.
static QString namedEntityText(const QString &entity)
{
    static const QHash<QString, QString> escaped{
        {u"&amp;"_s, u"&"_s}, {u"&lt;"_s, u"<"_s}, {u"&gt;"_s, u">"_s}, {u"&quot;"_s, u"\""_s}};
    const auto append = [](const MD_CHAR *bytes, MD_SIZE size, void *html) {
        static_cast<QByteArray *>(html)->append(bytes, size);
    };
    const QByteArray source = entity.toUtf8();
    QByteArray html;
    md_html(source.constData(), MD_SIZE(source.size()), append, &html, 0, 0);
    const QString text = QString::fromUtf8(html.replace("<p>", "").replace("</p>\n", ""));
    // An unknown name comes back with its ampersand escaped.
    return escaped.value(text, text.startsWith(u'&') ? entity : text);
}

// What is no printable character stays as typed.
static QString entityText(const QString &entity)
{
    if (!entity.startsWith(u"&#"_s)) {
        const QString text = namedEntityText(entity);
        return !text.isEmpty() && QChar::isPrint(text.toUcs4().constFirst()) ? text : entity;
    }
    const bool isHex = entity[2].toLower() == u'x';
    const char32_t character = entity.sliced(isHex ? 3 : 2).chopped(1).toUInt(nullptr, isHex ? 16 : 10);
    return QChar::isPrint(character) ? QString::fromUcs4(&character, 1) : entity;
}

static constexpr QStringView styleMarks = u"~*_";

// Stands for a mark that md4c would wrongly take for that of a style. Unicode gives these characters no meaning.
static QChar standInFor(QChar mark)
{
    return QChar(char16_t(0xfdd1 + styleMarks.indexOf(mark)));
}

static QString pieceText(MD_TEXTTYPE type, const MD_CHAR *bytes, MD_SIZE size)
{
    if (type == MD_TEXT_NULLCHAR)
        return QChar(QChar::ReplacementCharacter);
    QString text = QString::fromUtf8(bytes, size);
    for (const QChar mark : styleMarks)
        text.replace(standInFor(mark), mark);
    return type == MD_TEXT_ENTITY ? entityText(text) : text;
}

// For md4c a mark in the target of a link can begin or end a style outside.
static void hideMarksInTargets(QString &line)
{
    bool isInTarget = false;
    for (qsizetype i = 1; i < line.size(); ++i) {
        if (line[i] == u'(' || line[i] == u')')
            isInTarget = line[i] == u'(' && line[i - 1] == u']';
        else if (isInTarget && styleMarks.contains(line[i]) && line[i - 1] != u'\\')
            line[i] = standInFor(line[i]);
    }
}

static QUrl webLink(const MD_ATTRIBUTE &target)
{
    QString address;
    for (int piece = 0; target.size > 0 && target.substr_offsets[piece] < target.size; ++piece) {
        const MD_OFFSET start = target.substr_offsets[piece];
        address += pieceText(target.substr_types[piece], target.text + start, target.substr_offsets[piece + 1] - start);
    }
    const QUrl link(address);
    return link.isValid() && (link.scheme() == u"http" || link.scheme() == u"https") ? link : QUrl();
}

// Stands on both sides of the number of a hidden address. No text has it, because Unicode gives it no meaning.
static constexpr QChar hidingSign(0xfdd0);

namespace {
class SpanCollector
{
public:
    StyledText styled;

    /// The line with a number in place of each bare address. Which of them md4c takes for links depends on its version,
    /// and of the others it reads the underscores as styles.
    QString hidingAddresses(QString line)
    {
        // Chinese and Japanese text has no blanks around an address. One of its signs ends it.
        static const QRegularExpression address(
            uR"((?<![!-')+-Z\\-}])(?<!\]\()(?<!\]\( ))"
            uR"((?:https?://(?:localhost\b(?![-.]\w)|[\w-]+(?:\.[\w-]+)+)|www\.[\w-]+(?:\.[\w-]+)+)(?::\d+)?)"
            uR"((?:[/?#](?<part>[^\s<>()[\]`\\，。、；：！？）」』】》]*)(?:\((?&part)\)(?&part))*)?)"_s);
        line.remove(hidingSign);
        if (!line.contains(u"://") && !line.contains(u"www."))
            return line;
        QString hiding;
        qsizetype done = 0;
        for (const QRegularExpressionMatch &match : address.globalMatch(line)) {
            QStringView found = match.capturedView();
            // They belong to the sentence or to a style.
            while (QStringView(u".,:;!?*~'\"’”»").contains(found.back()))
                found.chop(1);
            hiding += line.sliced(done, match.capturedStart() - done) + hidingSign +
                      QString::number(m_addresses.size()) + hidingSign;
            done = match.capturedStart() + found.size();
            m_addresses.append(found.toString());
        }
        return hiding + line.sliced(done);
    }

    static int enter(MD_SPANTYPE type, void *detail, void *collector)
    {
        QList<StyledText::Style> &styles = static_cast<SpanCollector *>(collector)->m_styles;
        StyledText::Style style = styles.last();
        style.strong |= type == MD_SPAN_STRONG;
        style.emphasised |= type == MD_SPAN_EM;
        style.struck |= type == MD_SPAN_DEL;
        style.code |= type == MD_SPAN_CODE;
        if (type == MD_SPAN_A)
            style.link = webLink(static_cast<MD_SPAN_A_DETAIL *>(detail)->href);
        styles.append(style);
        return 0;
    }

    static int leave(MD_SPANTYPE, void *, void *collector)
    {
        QList<StyledText::Style> &styles = static_cast<SpanCollector *>(collector)->m_styles;
        // Some versions of md4c also leave what they have not entered.
        if (styles.size() > 1)
            styles.removeLast();
        return 0;
    }

    static int text(MD_TEXTTYPE type, const MD_CHAR *bytes, MD_SIZE size, void *collector)
    {
        auto *self = static_cast<SpanCollector *>(collector);
        const QStringList parts = pieceText(type, bytes, size).split(hidingSign);
        for (qsizetype i = 0; i < parts.size(); ++i) {
            if (i % 2 == 0)
                self->append(parts[i], self->m_styles.last());
            else
                self->appendAddress(self->m_addresses[parts[i].toInt()]);
        }
        return 0;
    }

    static int ignoreBlock(MD_BLOCKTYPE, void *, void *) { return 0; }

private:
    void appendAddress(const QString &address)
    {
        StyledText::Style style = m_styles.last();
        if (!style.code && style.link.isEmpty())
            style.link = QUrl(address.startsWith(u"www.") ? u"http://"_s + address : address);
        append(address, style);
    }

    void append(const QString &piece, const StyledText::Style &style)
    {
        if (piece.isEmpty())
            return;
        StyledText::Span *last = styled.spans.isEmpty() ? nullptr : &styled.spans.last();
        if (last && last->style == style && last->start + last->length == styled.text.size())
            last->length += piece.size();
        else if (style != StyledText::Style())
            styled.spans.append({styled.text.size(), piece.size(), style});
        styled.text += piece;
    }

    QList<StyledText::Style> m_styles{StyledText::Style()};
    QStringList m_addresses;
};
}

static StyledText withoutEnds(qsizetype length, const StyledText &styled)
{
    StyledText inner{styled.text.sliced(length).chopped(length)};
    for (const StyledText::Span &span : styled.spans) {
        const qsizetype start = std::max<qsizetype>(span.start - length, 0);
        const qsizetype end = std::min(span.start + span.length - length, inner.text.size());
        if (start < end)
            inner.spans.append({start, end - start, span.style});
    }
    return inner;
}

StyledText StyledText::markdown(const QString &typed)
{
    // These two let a text read otherwise than it is, such as the end of a file's name.
    QString line = typed;
    for (const char16_t override : {u'\u202D', u'\u202E'})
        line.replace(override, QChar::ReplacementCharacter);
    SpanCollector collector;
    QString marked = collector.hidingAddresses(line);
    // md4c strikes between single tildes too, but those mean "about" or a home folder.
    const bool strikes = marked.contains(u"~~");
    static const QRegularExpression single(uR"((?<![~\\])~(?!~))"_s);
    if (strikes)
        marked.replace(single, standInFor(u'~'));
    hideMarksInTargets(marked);
    MD_PARSER parser{};
    parser.flags = MD_FLAG_NOHTML | (strikes ? MD_FLAG_STRIKETHROUGH : 0);
    parser.enter_block = parser.leave_block = SpanCollector::ignoreBlock;
    parser.enter_span = SpanCollector::enter;
    parser.leave_span = SpanCollector::leave;
    parser.text = SpanCollector::text;

    // Between the dots no block can begin, and the blanks at both ends stay.
    const QByteArray source = ". " + marked.toUtf8() + " .";
    if (md_parse(source.constData(), MD_SIZE(source.size()), &parser, &collector) != 0)
        return {line};
    return withoutEnds(2, collector.styled);
}
