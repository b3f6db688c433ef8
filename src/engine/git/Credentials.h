#pragma once

#include <QString>

/// What a commit or push from the chat refuses to publish.
namespace Credentials {
/// True when the path, below the repository's root, looks like that of a credential file.
bool sensitive(const QString &path);

/// True when the text holds what looks like a private key, a token or a password.
bool occurIn(const QString &text);

/// Looks for credentials in a patch that comes in pieces, and keeps no more of it than the current line.
class Scan
{
public:
    enum class Lines { added, allButRemoved };

    explicit Scan(Lines lines) : m_lines(lines) {}

    void read(const QByteArray &piece);
    /// After the last piece.
    void finish() { read("\n"); }
    bool hasFound() const { return m_hasFound; }

private:
    bool counts(const QByteArray &line) const;

    Lines m_lines;
    // Both keep their memory: fresh pages for each piece would cost several times as much as the search.
    QByteArray m_line;
    /// The lines of a piece. A match can cross the end of a line, so it begins with the last line of the piece before.
    QString m_block;
    bool m_hasFound = false;
};
}
