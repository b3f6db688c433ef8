/*
 * Tells from the fields of a source what it is: address() decides whether it is a link, and the
 * key, shown name and icon build on that.
 */
#include "engine/attachments/Source.h"

#include "engine/tabs/WebAddress.h"

using namespace Qt::StringLiterals;

std::optional<QUrl> Source::address() const
{
    return !element && projectPath.isEmpty() && name.contains(u"://") ? WebAddress::url(name) : std::nullopt;
}

Source::Key Source::key() const
{
    return address() ? Key(name) : Key(id);
}

QString Source::displayName() const
{
    return address() ? name.section(u"://"_s, 1) : name;
}

QString Source::symbol() const
{
    return element ? u"cursorRectangleSelection01"_s : address() ? u"globe02"_s : u"file02"_s;
}
