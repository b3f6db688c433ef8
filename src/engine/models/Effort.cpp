#include "engine/models/Effort.h"

using namespace Qt::StringLiterals;

QString effortName(Effort effort)
{
    static const std::array names{u"Fast"_s, u"Low"_s, u"Medium"_s, u"High"_s, u"XHigh"_s};
    return names[int(effort)];
}

QByteArray wireEffort(Effort effort)
{
    static constexpr std::array words{"none", "low", "high", "xhigh", "max"};
    return words[int(effort)];
}

bool isHighEffort(Effort effort)
{
    return effort == Effort::high || effort == Effort::xhigh;
}
