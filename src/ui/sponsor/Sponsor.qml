import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A sponsor's page. It takes no room until the page has something to show.
Item {
    id: sponsor

    required property SponsorSlot slot

    readonly property bool hovered: pointer.hovered

    implicitHeight: slot.height > 0 ? Math.ceil(slot.height) + 8 : 0

    Item {
        width: sponsor.width
        height: Math.ceil(sponsor.slot.height)
        clip: true

        PageHost {
            objectName: "sponsorPage"
            width: parent.width
            // Without any height it could not measure itself.
            height: Math.max(parent.height, 1)
            page: sponsor.slot.page
        }
        // Above the page, which keeps the moves of the pointer to itself.
        Item {
            anchors.fill: parent

            HoverHandler {
                id: pointer
            }
        }
    }
}
