pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The coloured text of a file with its line numbers, and above it the find bar once Ctrl+F has asked for it.
FocusScope {
    id: view

    required property ShownDocument document

    readonly property alias selectionStart: code.selectionStart
    readonly property alias selectionEnd: code.selectionEnd
    readonly property int gutterWidth: Math.max(8 * String(document.lineCount).length + 16, 38)

    function savePosition() {
        document.savePosition(code.rowOrigin, selectionStart, selectionEnd);
    }

    function selectAndShow(start: int, end: int) {
        code.select(start, end);
        code.showPosition(start);
    }

    function closeFindBar() {
        code.forceActiveFocus();
        findBar.active = false;
    }

    Keys.onEscapePressed: event => {
        event.accepted = findBar.active;
        if (event.accepted)
            closeFindBar();
    }
    Component.onDestruction: savePosition()

    // Also from the composer, where the focus often stays, and where the words would end up in the draft.
    Shortcut {
        sequence: "Ctrl+F"
        enabled: view.visible && Popups.count === 0
        onActivated: {
            findBar.active = true;
            (findBar.item as FindBar).takeFocus();
        }
    }
    Lazy {
        id: findBar
        width: view.width
        active: false
        sourceComponent: FindBar {
            finder: view.document.finder
            searched: code
            onDone: view.closeFindBar()
        }
    }
    CodeView {
        id: code
        objectName: "fileText"
        y: findBar.height
        width: view.width
        height: view.height - y
        focus: true
        source: view.document.rows
        wrapped: view.document.wrapped
        keepsSelection: true
        Accessible.name: view.document.name

        style {
            fontSize: Look.codeFont.pixelSize
            rowHeight: 19
            lineHeight: 19
            gutterWidth: view.gutterWidth
            labelRight: view.gutterWidth - 6
            labelFont: Look.captionFont
            labelOpacity: 0.75
            leftPadding: 6
            rightPadding: 12
            topPadding: 14
            bottomPadding: 14
            background: Look.ink
        }
    }
    Connections {
        target: view.document

        function onAboutToReplaceText() {
            view.savePosition();
        }

        function onPositionRestored(origin: point, start: int, end: int) {
            code.select(start, end);
            code.rowOrigin = origin;
        }

        function onLineReached(start: int, end: int) {
            view.selectAndShow(start, end);
        }
    }
    Connections {
        target: view.document.finder

        function onFound(start: int, end: int) {
            view.selectAndShow(start, end);
        }
    }
}
