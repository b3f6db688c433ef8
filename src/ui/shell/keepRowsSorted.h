#pragma once

class QQuickWindow;

/// Lets Tab and screen readers go through the rows of every list from top to bottom.
///
/// Both follow the order in which the items were made, and a ListView makes, moves and reuses its rows in any order.
void keepRowsSorted(QQuickWindow *window);
