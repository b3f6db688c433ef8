import QtQuick

/// Lets the wheel, the touchpad and a finger move a view that is not `interactive`, and so cannot be dragged with the
/// mouse.
WheelHandler {
    id: wheel

    required property Flickable view

    readonly property bool isVertical: orientation === Qt.Vertical
    readonly property real hidden: isVertical ? view.contentHeight + view.topMargin + view.bottomMargin - view.height
        : view.contentWidth + view.leftMargin + view.rightMargin - view.width

    readonly property FingerScroll finger: FingerScroll {
        parent: wheel.view
        enabled: wheel.enabled && !wheel.view.interactive
        xAxis.enabled: !wheel.isVertical
        yAxis.enabled: wheel.isVertical
        onMoved: (x, y) => wheel.scrollBy(wheel.isVertical ? -y : -x)
    }

    signal scrolled()

    function scrollBy(distance: real) {
        const first = isVertical ? view.originY - view.topMargin : view.originX - view.leftMargin;
        const wanted = (isVertical ? view.contentY : view.contentX) + distance;
        const offset = Math.round(Math.max(Math.min(wanted, first + hidden), first));
        if (isVertical)
            view.contentY = offset;
        else
            view.contentX = offset;
        scrolled();
    }

    parent: view
    target: null
    // With nothing to scroll the wheel belongs to the view around.
    enabled: hidden > 0
    acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
    onWheel: event => {
        const pixels = isVertical ? event.pixelDelta.y : event.pixelDelta.x;
        const angle = isVertical ? event.angleDelta.y : event.angleDelta.x;
        // A notch of the wheel is 120, and moves by three lines.
        scrollBy(-(pixels || angle * 0.6));
    }
}
