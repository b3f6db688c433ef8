/*
 * Words the refusals that the model reads when the desktop withholds something, and tests what it
 * allows at present.
 */
#include "engine/computer/DesktopPermission.h"

#include "platform/apps/AccessibilityBus.h"
#include "platform/apps/XDisplay.h"

using namespace Qt::StringLiterals;

// Inside the initializers `kind` is the parameter, so the base can use it before the member is
// set.
DesktopPermission::DesktopPermission(Kind kind)
    : Problem(refusalOf(kind) + " The app handles permission setup. Do not open Settings or retry automatically."_L1)
    , kind(kind)
{
}

QString DesktopPermission::titleOf(Kind kind)
{
    switch (kind) {
    case Kind::screen:
        return u"Window screenshots"_s;
    case Kind::input:
        return u"Clicks and keyboard input"_s;
    case Kind::controls:
        return u"Shared window controls"_s;
    }
    Q_UNREACHABLE();
}

QString DesktopPermission::refusalOf(Kind kind)
{
    return u"The system blocked %1."_s.arg(titleOf(kind).toLower());
}

DesktopPermissions DesktopPermissions::test()
{
    const XDisplay display;
    // In the order of the struct's fields, which differs from that of Kind: input comes before
    // screen.
    return {display.canSendInput(), display.canCapture(), AccessibilityBus().isEnabled()};
}
