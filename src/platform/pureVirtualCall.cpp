#include <cstdio>
#include <cstring>
#include <dlfcn.h>
#include <exception>

// What the compiler calls for a virtual method that an object doesn't have. The web engine of Qt 6.4 does that, too: it
// draws on a thread of its own, which tells a view of each frame, also while the main thread has half deleted that
// view. We can't prevent it, since the engine deletes views by itself, as when a page goes to another site or its
// process dies.
//
// Such a call may be dropped. Its thread holds a lock meanwhile, for which the view's destructor waits, and then the
// view hears of no more frames. (In Qt 6.8 the destructor waits first.) Any other call ends the program, as it does
// with the function of the standard library, whose place this one takes because it lies in the executable.
extern "C" void __cxa_pure_virtual()
{
    Dl_info caller = {};
    const bool isKnown = dladdr(__builtin_return_address(0), &caller) != 0 && caller.dli_fname;
    if (isKnown && std::strstr(caller.dli_fname, "libQt6WebEngineCore"))
        return;
    std::fputs("pure virtual method called\n", stderr);
    std::terminate();
}
