#include "engine/agent/Access.h"

#include <array>

using namespace Qt::StringLiterals;

QString accessName(Access access)
{
    static const std::array names{u"Ask for approval"_s, u"Approve for me"_s, u"Full access"_s};
    return names[int(access)];
}
