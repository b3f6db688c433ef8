import QtQuick

/// Blurs what stands in it while it is `active`, also without a graphics card: that is drawn at a quarter of its size
/// and stretched again.
FocusScope {
    id: blur

    default property alias content: whole.data
    property bool active
    /// How many of the steps take part. Each draws what the one within it has drawn, and so must come a frame later.
    property int depth: 0

    // By halves, each of which averages four pixels. In one step most of a letter would be skipped, leaving blots.
    component Step: Item {
        id: step

        property bool isOn
        property int divisor
        readonly property bool isSoftware: GraphicsInfo.api === GraphicsInfo.Software

        anchors.fill: parent
        layer.enabled: isOn
        layer.smooth: true
        // Qt's software renderer moves a layer out of sight at device pixel ratios above 1, unless it may be upside down.
        layer.textureMirroring: step.isSoftware ? ShaderEffectSource.NoMirroring : ShaderEffectSource.MirrorVertically
        layer.textureSize.width: Math.ceil(width / divisor)
        layer.textureSize.height: Math.ceil(height / divisor)
        transform: Scale {
            origin.y: step.height / 2
            yScale: step.isOn && step.isSoftware ? -1 : 1
        }
    }

    onActiveChanged: depth = 0

    data: [
        Timer {
            id: nextStep
            interval: 0
            onTriggered: blur.depth += 1
        },
        Connections {
            target: blur.Window.window
            enabled: blur.active && blur.depth < 4

            function onAfterAnimating() {
                nextStep.start();
            }
        },
        Step {
            isOn: blur.active && blur.depth >= 4
            divisor: 2

            Step {
                isOn: blur.active && blur.depth >= 3
                divisor: 4

                Step {
                    isOn: blur.active && blur.depth >= 2
                    divisor: 2

                    Step {
                        id: whole
                        isOn: blur.active && blur.depth >= 1
                        divisor: 1
                    }
                }
            }
        }
    ]
}
