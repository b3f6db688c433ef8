import QtQuick
import Brindlark.Ui

/// One thing that the window's menu offers, and its keys.
QtObject {
    id: command

    required property string title
    /// The menu shows the first.
    property var keys: []
    /// False takes it out of the menu, where `enabled` only greys it.
    property bool present: true
    property bool enabled: true
    /// The keys of other commands wait until no sheet, alert or menu is open.
    property bool worksUnderLayers: false
    /// A held key does it again and again.
    property bool repeats: false

    readonly property Shortcut shortcut: Shortcut {
        sequences: command.keys
        context: command.worksUnderLayers ? Qt.ApplicationShortcut : Qt.WindowShortcut
        enabled: command.present && command.enabled && (command.worksUnderLayers || Popups.count === 0)
        autoRepeat: command.repeats
        onActivated: command.triggered()
    }

    signal triggered()
}
