pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The menu of the button in which it stands, on three pages: the models, the efforts, and the question of the age.
FloatingPanel {
    id: menu

    /// It stays inside this item.
    required property Item area
    required property Preferences preferences
    required property int chatModel
    required property int effort
    required property bool code

    property Component page: null
    /// The button in the coordinates of `area`.
    property rect button
    readonly property bool opensAbove: button.top >= area.height - button.bottom

    signal modelChosen(chosen: int)
    signal effortChosen(chosen: int)

    function turnTo(next: Component) {
        page = next;
        SecondPresses.noteChange();
    }

    function select(chosen: int) {
        if (chosen === ChatModelEnum.ChatModel.uncensored && !preferences.confirmedAdult) {
            turnTo(confirmPage);
            return;
        }
        modelChosen(chosen);
        close();
    }

    function selectEffort(chosen: int) {
        close();
        effortChosen(chosen);
    }

    function moveFocus(forward: bool) {
        const next = scroller.Window.activeFocusItem.nextItemInFocusChain(forward);
        next.forceActiveFocus(forward ? Qt.TabFocusReason : Qt.BacktabFocusReason);
        scroller.reveal(next);
    }

    component Separator: Item {
        width: parent.width
        height: 9

        Divider {
            x: 10
            y: 4
            width: parent.width - 2 * x
        }
    }
    component Header: ModelMenuRow {
        height: 38
        leadingIcon: "arrowLeft01"
    }

    x: Math.round(Math.min(area.width - width - 8, Math.max(button.right - width, 8)) - button.left)
    y: opensAbove ? -height - 8 : button.height + 8
    width: Math.min(Math.max(area.width - 16, 0), 320)
    height: Math.min(implicitHeight, Math.max((opensAbove ? button.top : area.height - button.bottom) - 16, 0))
    padding: 5
    contentHeight: scroller.contentHeight
    onAboutToShow: {
        button = parent.mapToItem(area, 0, 0, parent.width, parent.height);
        page = modelsPage;
    }
    onClosed: page = null

    contentItem: ScrollArea {
        id: scroller
        objectName: "modelMenu"
        contentHeight: rows.height + 2 * rows.y
        Accessible.role: Accessible.PopupMenu
        Accessible.name: "Model and effort"
        Keys.onDownPressed: menu.moveFocus(true)
        Keys.onUpPressed: menu.moveFocus(false)

        Lazy {
            id: rows
            // Room for a focus ring, which the scroller would cut off.
            x: 2
            y: 2
            width: scroller.width - 2 * x
            sourceComponent: menu.page
            onLoaded: {
                scroller.contentY = 0;
                scroller.forceActiveFocus();
            }
        }
    }

    Component {
        id: modelsPage

        Column {
            Repeater {
                model: ChatModels.all()

                ModelMenuRow {
                    required property int modelData

                    height: Math.max(implicitHeight, 58)
                    title: ChatModels.title(modelData, menu.code)
                    subtitle: ChatModels.subtitle(modelData)
                    isCurrent: modelData === menu.chatModel
                    fill: isCurrent ? Look.selected : "transparent"
                    onClicked: menu.select(modelData)
                }
            }
            Separator {}
            ModelMenuRow {
                height: 42
                title: "Effort"
                value: ChatModels.effortName(menu.effort)
                leadsOn: true
                onClicked: menu.turnTo(effortPage)
            }
        }
    }
    Component {
        id: effortPage

        Column {
            Header {
                title: "Effort"
                onClicked: menu.turnTo(modelsPage)
            }
            Separator {}
            Repeater {
                model: ChatModels.efforts(menu.chatModel)

                ModelMenuRow {
                    required property int modelData

                    height: 37
                    title: ChatModels.effortName(modelData)
                    isCurrent: modelData === menu.effort
                    onClicked: menu.selectEffort(modelData)
                }
            }
        }
    }
    Component {
        id: confirmPage

        Column {
            Header {
                title: "Are you 18 or older?"
                onClicked: menu.turnTo(modelsPage)
            }
            Separator {}
            PlainText {
                width: parent.width
                padding: 10
                text: "This model can return adult content."
                color: Look.subtle
                Accessible.role: Accessible.StaticText
                Accessible.name: text
            }
            ModelMenuRow {
                height: 38
                title: "I’m 18 or older"
                color: Look.accent
                centred: true
                onClicked: {
                    menu.preferences.confirmedAdult = true;
                    menu.select(ChatModelEnum.ChatModel.uncensored);
                }
            }
            ModelMenuRow {
                height: 38
                title: "Cancel"
                centred: true
                onClicked: menu.turnTo(modelsPage)
            }
        }
    }
}
