import QtQuick

/// For an item that a switch of chat or a turn brings onto the screen: `FadeIn on opacity {}`.
Ease {
    from: 0
    to: 1
}
