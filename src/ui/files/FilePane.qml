import QtQuick
import Brindlark.Workspace

/// What the view of a folder and the view of a file stand on.
FocusScope {
    required property Workspace workspace
    required property WebTab tab

    focus: true
}
