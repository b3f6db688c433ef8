/*
 * Judges paths and text by their looks alone. Scan joins the lines of a streamed patch again,
 * drops those that don't count and gives the rest to occurIn() at most once per piece. A find
 * stays in m_hasFound for good, and a line still without its line feed waits in m_line for the
 * next piece or finish().
 */
#include "engine/git/Credentials.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

bool Credentials::sensitive(const QString &path)
{
    static const QStringList folders{u"secrets"_s, u".ssh"_s, u".aws"_s, u".gnupg"_s, u".secrets"_s};
    static const QStringList beginnings{u".env."_s, u"secrets."_s};
    static const QStringList files{u".env"_s, u"id_rsa"_s, u"id_ed25519"_s, u"id_ecdsa"_s, u".npmrc"_s, u".netrc"_s,
        u".pypirc"_s, u".git-credentials"_s, u"credentials"_s, u"credentials.json"_s, u"service-account.json"_s,
        u"auth.json"_s};
    static const QStringList endings{
        u".key"_s, u".p12"_s, u".pfx"_s, u".pem"_s, u".p8"_s, u".jks"_s, u".keystore"_s, u".mobileprovision"_s};

    // The lists are in lower case, so the path has to be too. A folder counts at any depth, the
    // other lists only for the last name. A path without any name counts as sensitive.
    const QStringList names = path.toLower().split(u'/', Qt::SkipEmptyParts);
    if (names.isEmpty())
        return true;
    const QString &file = names.last();
    return std::ranges::any_of(names, [](const QString &name) { return folders.contains(name); }) ||
           std::ranges::any_of(beginnings, [&](const QString &beginning) { return file.startsWith(beginning); }) ||
           files.contains(file) ||
           std::ranges::any_of(endings, [&](const QString &ending) { return file.endsWith(ending); });
}

bool Credentials::occurIn(const QString &text)
{
    // No alternative can go back over a long stretch, so a line of megabytes costs one pass.
    static const QRegularExpression credential(
        u"-----BEGIN [a-z ]*PRIVATE KEY-----"
        // "sk-" also ends words, as in "task-list-item-checkbox-wrapper".
        "|(?:gh[pousr]_|github_pat_|(?<![a-z])sk-|AKIA)[a-z0-9_-]{16}"
        "|(?:password|api[_-]?key|access[_-]?token|client[_-]?secret)['\"]?\\s*+[:=]\\s*+['\"]?[a-z0-9_./+-]{12}"
        "|https?://[^\\s/:]++:[^\\s/@]++@"_s,
        QRegularExpression::CaseInsensitiveOption);
    return credential.match(text).hasMatch();
}

void Credentials::Scan::read(const QByteArray &piece)
{
    const qsizetype scanned = m_block.size();
    qsizetype start = 0, lastLineStart = 0;
    for (qsizetype end = 0; (end = piece.indexOf('\n', start) + 1) > 0; start = end) {
        m_line.append(piece.constData() + start, end - start);
        if (counts(m_line)) {
            lastLineStart = m_block.size();
            // The pattern is ASCII, so nothing needs decoding.
            m_block += QLatin1StringView(m_line);
        }
        m_line.resize(0);
    }
    m_line.append(piece.constData() + start, piece.size() - start);
    // If no line was added, m_block holds only what was searched before.
    if (m_block.size() > scanned)
        m_hasFound = m_hasFound || occurIn(m_block);
    // If no line counted, lastLineStart is 0 and the old line stays. A key name at its end can
    // then still meet a value on the next line.
    m_block.remove(0, lastLineStart);
}

bool Credentials::Scan::counts(const QByteArray &line) const
{
    const bool isBinary = line.contains('\0');
    // Each line comes with its line feed, so line[0] exists even for a blank one.
    return !isBinary && (m_lines == Lines::added ? line[0] == '+' : line[0] != '-' && line[0] != '\n');
}
