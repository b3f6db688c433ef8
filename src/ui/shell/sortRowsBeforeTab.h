#pragma once

class QQuickWindow;

/// Lets Tab go through the rows of every list from top to bottom.
///
/// Qt follows the order in which the items were made, and a ListView makes, moves and reuses its rows in any order.
void sortRowsBeforeTab(QQuickWindow *window);
