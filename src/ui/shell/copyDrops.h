#pragma once

class QWindow;

/// Has other programs copy what they drag into the window, unless they offer only a move (LibreOffice, with Shift) or a
/// web page asks for one.
///
/// Qt Quick 6.4 tells them what an area wants only from the second move over it, and never where another area above it
/// refuses the drag. Until then it agrees to what they propose, and after a move they remove the text or the file.
void copyDrops(QWindow *window);
