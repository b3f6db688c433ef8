#pragma once

#include <QtGlobal>

/// Makes room for many small allocations of this thread, which then take half the time. Outside the main thread glibc
/// grows the heap page by page, each with a system call. No memory is used until it is filled.
void reserveHeap(qsizetype size);
