#pragma once

class QWindow;

/// Lets the window find out what is under the pointer before each turn of the wheel.
///
/// A wheel event makes a HoverHandler `hovered`, but Qt 6.4 takes that back only from items that it has sent a hover
/// event. Without this, rows that scroll past between two frames stay lit and keep their tooltip.
void hoverBeforeWheel(QWindow *window);
