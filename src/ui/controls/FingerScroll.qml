import QtQuick

/// Says by how many whole pixels a finger drags what lies under it.
DragHandler {
    id: finger

    property point reached: Qt.point(0, 0)

    signal moved(x: int, y: int)

    target: null
    acceptedDevices: PointerDevice.TouchScreen
    onActiveChanged: reached = Qt.point(0, 0)
    onActiveTranslationChanged: {
        const x = Math.round(activeTranslation.x), y = Math.round(activeTranslation.y);
        moved(x - reached.x, y - reached.y);
        reached = Qt.point(x, y);
    }
}
