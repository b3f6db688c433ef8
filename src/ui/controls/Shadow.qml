import QtQuick

/// The soft shadow of the rounded rectangle in which it stands.
BorderImage {
    /// Of the rectangle's corners.
    property real radius: 16
    /// How far the shadow reaches.
    property int blur: 14
    /// Downwards.
    property int offset: 5
    /// The opacity of black.
    property real strength: 0.12

    // Beyond this distance from the picture's edge the shadow of a side no longer changes, and can be stretched.
    readonly property int corner: Math.max(Math.floor(Math.min(2 * reach + radius, width / 2, height / 2)), 0)
    readonly property int reach: Math.ceil(1.5 * blur)

    anchors.fill: parent
    anchors.margins: -reach
    anchors.topMargin: offset - reach
    anchors.bottomMargin: -offset - reach
    z: -1
    opacity: strength
    border {
        left: corner
        top: corner
        right: corner
        bottom: corner
    }
    source: corner > reach ? `image://shadows/${corner}/${reach}/${Math.round(radius)}/${Screen.devicePixelRatio}` : ""
}
