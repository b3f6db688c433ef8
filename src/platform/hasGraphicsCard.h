#pragma once

/// False where OpenGL would be computed by the processor: on many virtual machines and remote desktops.
///
/// It looks at the devices, because asking OpenGL itself would load the driver that is to be avoided.
bool hasGraphicsCard();
