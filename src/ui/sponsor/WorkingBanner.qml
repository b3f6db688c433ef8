pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The place of the sponsored line while a turn runs. Without one it takes no room.
Item {
    id: place

    required property WorkingBannerState banner

    readonly property bool hovering: ((row.item as GravityBannerRow)?.hovered ?? false)
        || ((fallback.item as Sponsor)?.hovered ?? false)

    implicitHeight: row.active ? row.height + 8 : fallback.height
    onHoveringChanged: banner.hovering = hovering

    Lazy {
        id: row
        width: place.width
        active: place.banner.canShow && place.banner.creative.isThere
        sourceComponent: GravityBannerRow {
            objectName: "bannerRow"
            ad: place.banner.creative
            onClicked: place.banner.open()
            // It comes back where the buttons of a card have been.
            Component.onCompleted: guard.start()

            CardGuard {
                id: guard
                anchors.fill: parent
            }
        }
    }
    Lazy {
        id: fallback
        width: place.width
        active: place.banner.fallback.page !== null
        sourceComponent: Sponsor {
            slot: place.banner.fallback
        }
    }
}
