import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Finds a text in a code view, from its selection on, or else from what is in sight.
Item {
    id: bar

    required property TextFinder finder
    required property CodeText searched

    signal done()

    function takeFocus() {
        field.forceActiveFocus();
        field.selectAll();
    }

    function find(query: string) {
        const hasSelection = searched.selectionStart !== searched.selectionEnd;
        finder.find(query, hasSelection ? searched.selectionStart : searched.topPosition());
    }

    function step(back: bool) {
        if (back)
            finder.previous(searched.selectionStart);
        else
            finder.next(searched.selectionEnd);
    }

    function noteSelection() {
        finder.noteSelection(searched.selectionStart, searched.selectionEnd);
    }

    objectName: "findBar"
    implicitHeight: 41
    Accessible.role: Accessible.ToolBar
    Accessible.name: "Find"
    Component.onCompleted: noteSelection()
    Component.onDestruction: finder.find("", 0)

    Connections {
        target: bar.searched

        function onSelectionChanged() {
            bar.noteSelection();
        }
    }

    RowLayout {
        x: 10
        width: bar.width - 2 * x
        height: bar.height - divider.height
        spacing: 4

        LineField {
            id: field
            objectName: "findField"
            Layout.fillWidth: true
            placeholderText: "Find"
            onTextChanged: bar.find(text)
            Keys.onReturnPressed: event => bar.step(event.modifiers & Qt.ShiftModifier)
            Keys.onEnterPressed: event => bar.step(event.modifiers & Qt.ShiftModifier)
        }
        PlainText {
            objectName: "findStatus"
            Layout.minimumWidth: 76
            text: bar.finder.status
            font: Look.detailFont
            color: Look.subtle
            horizontalAlignment: Text.AlignHCenter
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
        Glyph {
            objectName: "findPrevious"
            enabled: bar.finder.hasHits
            opacity: enabled ? 1 : Look.disabledOpacity
            iconName: "arrowUp01"
            title: "Previous"
            onClicked: bar.step(true)
        }
        Glyph {
            objectName: "findNext"
            enabled: bar.finder.hasHits
            opacity: enabled ? 1 : Look.disabledOpacity
            iconName: "arrowDown01"
            title: "Next"
            onClicked: bar.step(false)
        }
        ResponseButton {
            objectName: "findDone"
            implicitHeight: 26
            horizontalPadding: 6
            title: "Done"
            onClicked: bar.done()
        }
    }
    Divider {
        id: divider
        anchors.bottom: parent.bottom
        width: bar.width
    }
}
