#include "engine/schedule/DateTexts.h"

#include "engine/schedule/icuZone.h"

#include <unicode/dtptngen.h>
#include <unicode/smpdtfmt.h>

#include <map>

using namespace Qt::StringLiterals;

static QString fromIcu(const icu::UnicodeString &text)
{
    return QString::fromUtf16(text.getBuffer(), text.length());
}

// Finding a locale's pattern takes milliseconds, so each is kept.
static icu::SimpleDateFormat &formatOf(const char *skeleton, const QLocale &locale)
{
    static std::map<std::pair<QByteArray, QString>, std::unique_ptr<icu::SimpleDateFormat>> formats;
    std::unique_ptr<icu::SimpleDateFormat> &format = formats[{skeleton, locale.name()}];
    if (format)
        return *format;
    UErrorCode status = U_ZERO_ERROR;
    // The month grid knows no other calendar.
    const icu::Locale place(qPrintable(locale.name() + u"@calendar=gregorian"_s));
    const std::unique_ptr<icu::DateTimePatternGenerator> patterns(
        icu::DateTimePatternGenerator::createInstance(place, status));
    const icu::UnicodeString pattern = patterns ? patterns->getBestPattern(skeleton, status) : skeleton;
    format = std::make_unique<icu::SimpleDateFormat>(pattern, place, status);
    return *format;
}

static QString written(const char *skeleton, Date moment, const QLocale &locale, const QByteArray &zone)
{
    icu::SimpleDateFormat &format = formatOf(skeleton, locale);
    format.adoptTimeZone(icuZone(zone).release());
    icu::UnicodeString text;
    return fromIcu(format.format(moment.toUnix() * 1000, text));
}

QLocale DateTexts::userLocale()
{
    for (const char *variable : {"LC_ALL", "LC_TIME", "LANG"}) {
        if (qEnvironmentVariableIsEmpty(variable))
            continue;
        if (const QLocale locale(qEnvironmentVariable(variable)); locale.language() != QLocale::C)
            return locale;
        break;
    }
    return QLocale(QLocale::English, QLocale::UnitedStates);
}

QString DateTexts::dayAndTime(Date moment, const QLocale &locale, const QByteArray &zone)
{
    return written("MMMdjmm", moment, locale, zone);
}

QString DateTexts::dateAndTime(Date moment, const QLocale &locale, const QByteArray &zone)
{
    return written("yMMMdjmm", moment, locale, zone);
}

QString DateTexts::timeLabel(Date moment, ScheduleFrequency frequency, const QLocale &locale, const QByteArray &zone)
{
    const bool hasDay = frequency == ScheduleFrequency::once || frequency == ScheduleFrequency::weekly;
    const QString day = hasDay ? written("MMMd", moment, locale, zone) + u", "_s : QString();
    // "v" is the short name that holds all year. Where there is none, ICU falls back by itself.
    return day + written("jmm", moment, locale, zone) + u' ' + written("v", moment, locale, zone);
}

bool DateTexts::hasTwelveHours(const QLocale &locale)
{
    icu::UnicodeString pattern;
    const QString hours = fromIcu(formatOf("jmm", locale).toPattern(pattern));
    return !hours.contains(u'H') && !hours.contains(u'k');
}
