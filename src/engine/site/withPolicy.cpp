#include "engine/site/withPolicy.h"

#include <QString>

using namespace Qt::StringLiterals;

static constexpr QStringView policy =
    u"<meta http-equiv=\"Content-Security-Policy\" content=\"default-src 'none'; "
    u"script-src morviksite: 'unsafe-inline'; style-src morviksite: 'unsafe-inline'; "
    u"img-src morviksite: data: blob:; font-src morviksite: data:; media-src morviksite: blob:; "
    u"form-action 'none'; base-uri 'none'\">";

// It ends where the engine ends it, "<!-->" and "--!>" included. Else a script could hide in what we take for a
// comment, and run before the policy.
static qsizetype lengthOfComment(QStringView text)
{
    for (qsizetype end = text.indexOf(u'>'); end >= 0; end = text.indexOf(u'>', end + 1)) {
        const QStringView before = text.first(end);
        if (before.endsWith(u"--") || before.sliced(4).endsWith(u"--!"))
            return end + 1;
    }
    return 0;
}

// The length of the blank, comment or XML declaration that the text begins with.
static qsizetype lengthOfPreamble(QStringView text)
{
    if (text.startsWith(u"<!--"))
        return lengthOfComment(text);
    if (text.startsWith(u"<?"))
        return text.indexOf(u'>') + 1;
    return !text.isEmpty() && QStringView(u" \t\n\f\r").contains(text.front()) ? 1 : 0;
}

// An element before the doctype would put the page into quirks mode.
static qsizetype endOfDoctype(QStringView page)
{
    qsizetype start = 0;
    while (const qsizetype length = lengthOfPreamble(page.sliced(start)))
        start += length;
    return page.sliced(start).startsWith(u"<!doctype", Qt::CaseInsensitive) ? page.indexOf(u'>', start) + 1 : 0;
}

QByteArray withPolicy(const QByteArray &page)
{
    // This also drops the byte order mark.
    QString text = QString::fromUtf8(page);
    return text.insert(endOfDoctype(text), policy).toUtf8();
}
