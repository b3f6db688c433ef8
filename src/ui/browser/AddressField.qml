import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Where the page is, in short, and while it is edited the whole address.
LineField {
    id: field

    required property RightPane pane
    required property TabPage page

    /// It has the focus, or has only lent it to its own menu or to another window.
    property bool isEditing: false
    /// A long host shows its end, which names its owner. A whole address shows its beginning.
    readonly property string shortText: metrics.elidedText(page.restingText,
        page.restingText.includes("/") ? Text.ElideRight : Text.ElideLeft, width)

    /// The edit is over, and the focus is to go elsewhere.
    signal finished()

    function focusAddress() {
        forceActiveFocus();
        selectAll();
    }

    objectName: "addressField"
    implicitHeight: 30
    plain: true
    placeholderText: page.site ? "Enter a preview path" : "Enter a URL"
    text: isEditing ? page.editingText : shortText
    horizontalAlignment: !isEditing && page.address !== "" ? TextInput.AlignHCenter : TextInput.AlignLeft
    autoScroll: isEditing
    inputMethodHints: Qt.ImhUrlCharactersOnly
    onActiveFocusChanged: {
        const begins = activeFocus && !isEditing;
        isEditing = activeFocus || persistentSelection || focusReason === Qt.ActiveWindowFocusReason;
        if (begins)
            selectAll();
    }
    // The page has moved on. What is typed next still replaces its address, and is not added to it.
    onTextChanged: if (isEditing && !page.hasDraft && text === page.editingText) selectAll()
    onTextEdited: page.editAddress(text)
    onAccepted: {
        page.submitAddress();
        if (page.failure === "")
            finished();
    }
    Keys.onEscapePressed: event => {
        // The changes float above the address, and so close first.
        event.accepted = !pane.changesOpen;
        if (event.accepted) {
            page.cancelAddressEdit();
            finished();
        }
    }

    FontMetrics {
        id: metrics
        font: field.font
    }
    // The first click selects all, where the field would put the cursor.
    MouseArea {
        anchors.fill: parent
        visible: !field.isEditing
        cursorShape: Qt.IBeamCursor
        onPressed: field.focusAddress()
    }
}
