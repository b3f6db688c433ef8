#include "base/JsonMembers.h"

#include "base/useLargePages.h"

#include <QString>

#include <array>
#include <simdjson.h>

namespace {
struct SyntaxError
{
};

// True for the bytes that stand for themselves inside a string.
constexpr std::array<bool, 256> plainBytes = [] {
    std::array<bool, 256> plain{};
    for (int byte = ' '; byte < 256; ++byte)
        plain[byte] = byte != '"' && byte != '\\';
    return plain;
}();

/// Moves forward over a JSON text, one value at a time.
class JsonScanner
{
public:
    explicit JsonScanner(QByteArrayView json) : m_next(json.begin()), m_end(json.end()) {}

    QList<JsonMember> onlyObject()
    {
        QList<JsonMember> members;
        skipSpace();
        skipObject(&members);
        skipSpace();
        if (m_next != m_end)
            throw SyntaxError();
        return members;
    }

private:
    // As many as the parser of the model service takes, and few enough for the stack.
    static constexpr int mostLevels = 500;

    char peek() const { return m_next == m_end ? '\0' : *m_next; }

    bool skipIf(char wanted)
    {
        if (peek() != wanted)
            return false;
        ++m_next;
        return true;
    }

    void skip(char wanted)
    {
        if (!skipIf(wanted))
            throw SyntaxError();
    }

    void skipSpace()
    {
        while (m_next != m_end && (*m_next == ' ' || *m_next == '\n' || *m_next == '\r' || *m_next == '\t'))
            ++m_next;
    }

    void skipWord(QByteArrayView word)
    {
        for (const char letter : word)
            skip(letter);
    }

    void skipDigits()
    {
        if (!isDigit(peek()))
            throw SyntaxError();
        while (isDigit(peek()))
            ++m_next;
    }

    void skipNumber()
    {
        skipIf('-');
        if (!skipIf('0'))
            skipDigits();
        if (skipIf('.'))
            skipDigits();
        if (skipIf('e') || skipIf('E')) {
            if (!skipIf('+'))
                skipIf('-');
            skipDigits();
        }
    }

    void skipEscape()
    {
        skip('\\');
        const char letter = peek();
        ++m_next;
        switch (letter) {
        case '"':
        case '\\':
        case '/':
        case 'b':
        case 'f':
        case 'n':
        case 'r':
        case 't':
            return;
        case 'u':
            for (int digit = 0; digit < 4; ++digit, ++m_next) {
                if (!isHexDigit(peek()))
                    throw SyntaxError();
            }
            return;
        default:
            throw SyntaxError();
        }
    }

    void skipString()
    {
        skip('"');
        while (true) {
            // Most of the time is spent here, and a local variable stays in a register.
            const char *next = m_next;
            while (next != m_end && plainBytes[static_cast<unsigned char>(*next)])
                ++next;
            m_next = next;
            if (skipIf('"'))
                return;
            skipEscape();
        }
    }

    void skipArray()
    {
        skip('[');
        skipSpace();
        if (skipIf(']'))
            return;
        do {
            skipSpace();
            skipValue();
            skipSpace();
        } while (skipIf(','));
        skip(']');
    }

    void skipObject(QList<JsonMember> *members = nullptr)
    {
        skip('{');
        skipSpace();
        if (skipIf('}'))
            return;
        do {
            skipSpace();
            const char *const name = m_next;
            skipString();
            const char *const nameEnd = m_next;
            skipSpace();
            skip(':');
            skipSpace();
            const char *const value = m_next;
            skipValue();
            if (members)
                members->append(JsonMember{{name, nameEnd}, {value, m_next}});
            skipSpace();
        } while (skipIf(','));
        skip('}');
    }

    void skipValue()
    {
        if (++m_level > mostLevels)
            throw SyntaxError();
        switch (peek()) {
        case '{':
            skipObject();
            break;
        case '[':
            skipArray();
            break;
        case '"':
            skipString();
            break;
        case 't':
            skipWord("true");
            break;
        case 'f':
            skipWord("false");
            break;
        case 'n':
            skipWord("null");
            break;
        default:
            skipNumber();
        }
        --m_level;
    }

    static bool isDigit(char c) { return c >= '0' && c <= '9'; }
    static bool isHexDigit(char c) { return isDigit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }

    const char *m_next;
    const char *const m_end;
    int m_level = 0;
};
}

std::optional<QList<JsonMember>> membersOf(QByteArrayView json)
{
    if (!simdjson::validate_utf8(json.data(), json.size()))
        return std::nullopt;
    try {
        return JsonScanner(json).onlyObject();
    } catch (const SyntaxError &) {
        return std::nullopt;
    }
}

static char unescaped(char letter)
{
    switch (letter) {
    case 'b':
        return '\b';
    case 'f':
        return '\f';
    case 'n':
        return '\n';
    case 'r':
        return '\r';
    case 't':
        return '\t';
    default:
        return letter;
    }
}

// Takes all that stand in a row, because an emoji is written as two.
static QByteArray takeUnicodeEscapes(const char *&next, const char *end)
{
    QString text;
    for (; next != end && next[0] == '\\' && next[1] == 'u'; next += 6)
        text += QChar(QByteArrayView(next + 2, 4).toUShort(nullptr, 16));
    return text.toUtf8();
}

QByteArray textOfJson(QByteArrayView value)
{
    if (!value.startsWith('"'))
        return {};
    const char *next = value.begin() + 1;
    const char *const end = value.end() - 1;
    // No escape is shorter than what it stands for.
    QByteArray text(end - next, Qt::Uninitialized);
    useLargePages(text.constData(), std::size_t(text.size()));
    char *out = text.data();
    while (next != end) {
        if (*next != '\\') {
            *out++ = *next++;
        } else if (next[1] == 'u') {
            const QByteArray letters = takeUnicodeEscapes(next, end);
            out = std::copy(letters.begin(), letters.end(), out);
        } else {
            *out++ = unescaped(next[1]);
            next += 2;
        }
    }
    text.truncate(out - text.constData());
    return text;
}
