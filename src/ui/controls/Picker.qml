import QtQuick
import Brindlark.Ui

/// A push button that shows one of several titles and offers the others in a menu. `title` says what is chosen with it.
PushButton {
    id: picker

    property var titles: []
    /// Follows the caller's value only: `chosen` asks for another.
    property int currentIndex: 0
    property string shownTitle: titles[currentIndex] ?? ""
    /// What the menu says while there are no titles.
    property string emptyNote

    signal chosen(int index)

    rightPadding: 28
    Accessible.role: Accessible.ComboBox
    Accessible.description: shownTitle
    onClicked: menu.open()
    Keys.onDownPressed: menu.open()

    contentItem: IconLabel {
        title: picker.shownTitle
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

        MenuNote {
            visible: picker.titles.length === 0
            title: picker.emptyNote
        }
        MenuList {
            titles: picker.titles
            tickedIndex: picker.currentIndex
            onChosen: index => picker.chosen(index)
        }
    }
}
