import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Shows a draft and writes each edit back into it. It grows with its text, and scrolls beyond `maximumLines`.
ScrollArea {
    id: editor

    required property Draft draft
    /// What is typed in it while no other field has the focus goes to the editor.
    required property Item area
    /// For assistive technology.
    property string name
    property alias placeholder: box.placeholderText
    property alias filePaste: box.filePaste
    property int minimumLines: 2
    property int maximumLines: 10
    /// In less height than its text wants it shows fewer lines, but never fewer than `minimumLines`.
    property real room: Infinity
    /// With one of these Return begins a new line, and sends nothing.
    property int lineBreakModifiers: Qt.ShiftModifier | Qt.AltModifier

    readonly property real lineHeight: Math.ceil(metrics.height)
    readonly property real minimumHeight: minimumLines * lineHeight
    readonly property real maximumHeight: Math.min(maximumLines, Math.floor(room / lineHeight)) * lineHeight
    /// What changes in the box meanwhile is not the user's doing.
    property bool isShowing: true
    property bool wantsFocus: false

    signal sendRequested()

    /// Later, because whoever asks may still be closing a menu or a sheet.
    function takeFocus() {
        wantsFocus = true;
        later.restart();
    }

    // A sheet keeps the focus for good, a menu or a panel until it closes. A hidden editor never takes it.
    function applyFocus() {
        if (wantsFocus && box.visible && Popups.count === 0)
            box.forceActiveFocus();
        if (Popups.count === 0 || Popups.sheetOpen)
            wantsFocus = false;
    }

    function showDraft() {
        isShowing = true;
        // Only a text that differs clears what can be undone, and two chats can have equal drafts.
        if (box.text === draft.text)
            box.text = draft.text === "" ? " " : "";
        box.text = draft.text;
        box.select(Math.min(draft.anchor(), box.length), Math.min(draft.caret(), box.length));
        isShowing = false;
        contentY = 0;
        revealCaret();
    }

    function noteSelection() {
        const caret = box.cursorPosition;
        if (!isShowing)
            draft.select(caret === box.selectionStart ? box.selectionEnd : box.selectionStart, caret);
    }

    function revealCaret() {
        const caret = box.cursorRectangle;
        const top = Math.min(Math.max(contentY, caret.bottom - height), caret.top);
        contentY = Math.round(Math.max(Math.min(top, box.implicitHeight - height), 0));
    }

    function pressReturn(event: KeyEvent) {
        if (box.inputMethodComposing) {
            event.accepted = false;
        } else if (event.modifiers & lineBreakModifiers) {
            box.remove(box.selectionStart, box.selectionEnd);
            box.insert(box.cursorPosition, "\n");
        } else if (!event.isAutoRepeat) {
            sendRequested();
        }
    }

    objectName: "messageFrame"
    implicitHeight: Math.max(Math.min(box.implicitHeight, maximumHeight), minimumHeight)
    onHeightChanged: revealCaret()
    Component.onCompleted: showDraft()

    TextBox.flickable: MessageField {
        id: box
        objectName: "message"
        persistentSelection: true
        // It is disabled for a moment at each start, and must not flash.
        opacity: 1
        Accessible.name: editor.name
        Keys.onReturnPressed: event => editor.pressReturn(event)
        Keys.onEnterPressed: event => editor.pressReturn(event)
        onTextChanged: if (!editor.isShowing) editor.draft.edit(text)
        onCursorPositionChanged: editor.noteSelection()
        onSelectionStartChanged: editor.noteSelection()
        onSelectionEndChanged: editor.noteSelection()
    }

    StrayTyping {
        area: editor.area
        field: box
    }
    Timer {
        id: later
        interval: 0
        onTriggered: editor.applyFocus()
    }
    FontMetrics {
        id: metrics
        font: box.font
    }
    Connections {
        target: editor.draft

        function onReplaced() {
            editor.showDraft();
        }
    }
    Connections {
        target: Popups
        enabled: editor.wantsFocus

        function onChanged() {
            later.restart();
        }
    }
}
