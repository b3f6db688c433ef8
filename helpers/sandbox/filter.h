#pragma once

#include "platform/Descriptor.h"

/// Loads a seccomp filter that denies this process and its descendants every way to reach something outside that is not
/// a file. connect() goes to whoever has the descriptor that this gives, see connections.h; the rest is refused.
Descriptor enterFilter();
