import QtQuick
import Brindlark.Ui

/// A push button that shows one of several titles and offers the others in a menu. `title` says what is chosen with it.
PushButton {
    id: picker

    property var titles: []
    /// Follows the caller's value only: `chosen` asks for another.
    property int currentIndex: 0

    signal chosen(int index)

    rightPadding: 28
    Accessible.role: Accessible.ComboBox
    Accessible.description: titles[currentIndex] ?? ""
    onClicked: menu.open()
    Keys.onDownPressed: menu.open()

    contentItem: IconLabel {
        title: picker.titles[picker.currentIndex] ?? ""
        font: picker.font
        elide: Text.ElideMiddle
    }

    Icon {
        x: parent.width - width - 8
        anchors.verticalCenter: parent.verticalCenter
        name: "arrowDown01"
        color: Look.subtle
    }
    PopupMenu {
        id: menu
        minimumWidth: picker.width - leftPadding - rightPadding

        MenuList {
            titles: picker.titles
            tickedIndex: picker.currentIndex
            onChosen: index => picker.chosen(index)
        }
    }
}
