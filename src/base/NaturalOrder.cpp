#include "base/NaturalOrder.h"

#include <QCollator>

bool comesBefore(const QString &name, const QString &other)
{
    static thread_local const QCollator collator = [] {
        // In the C locale numbers are compared digit by digit, whatever the collator is told.
        QCollator natural(QLocale().language() == QLocale::C ? QLocale(QLocale::English) : QLocale());
        natural.setNumericMode(true);
        natural.setCaseSensitivity(Qt::CaseInsensitive);
        return natural;
    }();
    return collator.compare(name, other) < 0;
}
