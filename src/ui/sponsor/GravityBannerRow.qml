import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// One sponsored line, which opens its address.
BaseButton {
    id: row

    required property ShownCreative ad

    title: `Sponsored: ${ad.brandName} ${ad.adLine}`
    padding: 6
    rightPadding: 12
    radius: 12
    Accessible.role: Accessible.Link

    background: Box {
        radius: row.radius
        color: Look.sheet
    }
    contentItem: Item {
        implicitHeight: icon.height

        Box {
            id: icon
            width: 32
            height: 32
            radius: 7
            color: Look.hover

            Thumbnail {
                id: artwork
                objectName: "bannerArtwork"
                anchors.fill: parent
                visible: isValid
                png: row.ad.artwork
                crops: false
                radius: icon.radius
            }
            PlainText {
                objectName: "bannerInitial"
                anchors.centerIn: parent
                visible: !artwork.isValid
                text: row.ad.initial
                font: Look.weighted(Look.title3Font, Font.DemiBold)
            }
            Icon {
                anchors.centerIn: parent
                name: artwork.isValid || row.ad.initial !== "" ? "" : "megaphone01"
            }
        }
        Row {
            id: texts
            anchors.left: icon.right
            anchors.right: mark.left
            anchors.margins: spacing
            anchors.verticalCenter: parent.verticalCenter
            spacing: 10

            // Both get half of the room, and one that needs less leaves the rest to the other.
            PlainText {
                id: brand

                readonly property real room: texts.width - (line.text === "" ? 0 : texts.spacing)

                objectName: "bannerBrand"
                width: Math.min(Math.ceil(implicitWidth), Math.max(room / 2, room - Math.ceil(line.implicitWidth)))
                text: row.ad.brandName
                font: Look.headlineFont
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }
            PlainText {
                id: line
                objectName: "bannerLine"
                width: brand.text === "" ? texts.width : brand.room - brand.width
                text: row.ad.adLine
                color: Look.subtle
                horizontalAlignment: Text.AlignLeft
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }
        }
        Row {
            id: mark
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            spacing: 6

            PlainText {
                anchors.verticalCenter: parent.verticalCenter
                text: "Sponsored"
                font: Look.captionFont
                color: Look.subtle
            }
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                name: "arrowUpRight01"
                color: Look.subtle
            }
        }
    }
}
