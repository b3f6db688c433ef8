import QtQuick

/// Blurs what stands in it while it is `active`, also without a graphics card: that is drawn at a quarter of its size
/// and stretched again.
FocusScope {
    id: blur

    default property alias content: whole.data
    property bool active

    // By halves, each of which averages four pixels. In one step most of a letter would be skipped, leaving blots.
    component Step: Item {
        property int divisor

        layer.smooth: true
        layer.textureSize.width: Math.ceil(width / divisor)
        layer.textureSize.height: Math.ceil(height / divisor)
    }

    data: Step {
        anchors.fill: parent
        divisor: 4
        layer.enabled: blur.active

        Step {
            anchors.fill: parent
            divisor: 2
            layer.enabled: blur.active

            Step {
                id: whole
                anchors.fill: parent
                divisor: 1
                layer.enabled: blur.active
            }
        }
    }
}
