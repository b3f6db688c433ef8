#include "base/Characters.h"

#include <QList>

#include <unicode/brkiter.h>

#include <algorithm>
#include <memory>
#include <optional>

// Making one takes longer than using it.
static icu::BreakIterator &characters()
{
    UErrorCode status = U_ZERO_ERROR;
    static thread_local const std::unique_ptr<icu::BreakIterator> iterator(
        icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), status));
    return *iterator;
}

// Without a copy, so it lives no longer than the text.
static icu::UnicodeString view(const QString &text)
{
    return {false, reinterpret_cast<const char16_t *>(text.constData()), int32_t(text.size())};
}

// Accents of their own, and all that joins others, come after the Latin letters. Only a line break can be two units.
static bool areSingle(QStringView units)
{
    return std::ranges::none_of(units, [](QChar unit) { return unit >= u'\u0300' || unit == u'\r'; });
}

// Where the given number of characters ends, counted from the beginning or, when negative, from the end.
static std::optional<qsizetype> boundary(const QString &text, qsizetype count)
{
    // No character takes less than one unit of UTF-16, so a short text needs no look.
    if (std::abs(count) > text.size())
        return std::nullopt;
    // A list shows the titles of thousands of chats, and most have no other letters. The next unit could be an accent.
    if (count >= 0 && areSingle(QStringView(text).first(std::min(count + 1, text.size()))))
        return count;
    const icu::UnicodeString content = view(text);
    characters().setText(content);
    count < 0 ? characters().last() : characters().first();
    const int32_t boundary = count == 0 ? characters().current() : characters().next(int32_t(count));
    return boundary == icu::BreakIterator::DONE ? std::nullopt : std::optional<qsizetype>(boundary);
}

qsizetype Characters::count(const QString &text)
{
    const icu::UnicodeString content = view(text);
    characters().setText(content);
    qsizetype count = 0;
    while (characters().next() != icu::BreakIterator::DONE)
        ++count;
    return count;
}

bool Characters::areMoreThan(qsizetype count, const QString &text)
{
    const std::optional<qsizetype> end = boundary(text, count);
    return end && *end < text.size();
}

QString Characters::first(qsizetype count, const QString &text)
{
    const std::optional<qsizetype> end = boundary(text, count);
    return end ? text.first(*end) : text;
}

QString Characters::last(qsizetype count, const QString &text)
{
    if (count == 0)
        return {};
    const std::optional<qsizetype> start = boundary(text, -count);
    return start ? text.sliced(*start) : text;
}

bool Characters::hasHidden(const QString &text)
{
    return std::ranges::any_of(text.toUcs4(), [](char32_t character) {
        const QChar::Category category = QChar::category(character);
        return category == QChar::Other_Control || category == QChar::Other_Format;
    });
}
