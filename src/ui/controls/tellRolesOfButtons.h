#pragma once

/// Lets a screen reader hear the `Accessible.role` of a BaseButton, and that it is disabled. Qt 6.4 calls every tab,
/// menu item and link an enabled push button.
void tellRolesOfButtons();
