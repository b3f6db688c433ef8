#pragma once

#include "platform/Descriptor.h"

#include <string>
#include <sys/stat.h>

/// Something is taken from the program by what is mounted over it. All of this happens in the program's view of files.

/// Tells covers from what they cover.
dev_t deviceOfCovers();

/// Empties a folder or a file, without a look at it.
void hide(const std::string &path);
void hideContent(const Descriptor &folder);

void makeReadOnly(const Descriptor &entry);
/// Nobody can move it away, or put something else in its place: a mount point can't be renamed.
void keepInPlace(const Descriptor &entry);

/// Puts a file over it that tells programs nothing.
void coverWithComment(const Descriptor &file, const struct stat &status);
/// Puts a file over it that can't be opened.
void coverWithUnreadable(const Descriptor &file, const struct stat &status);
/// An empty folder over a folder, and a dangling link over anything else: no folder can be mounted there.
void coverWithNothing(const Descriptor &entry, bool isFolder);

/// They are the machine's own, so root could change their rights for everybody. They can still be read and written.
void protectDevices();
