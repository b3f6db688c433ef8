#pragma once

#include "platform/Descriptor.h"

/// Takes from this process, and from all that it starts, every way to reach something outside that is not a file.
/// connect() goes to whoever has the descriptor that this gives, see connections.h; the rest is refused.
Descriptor enterFilter();
