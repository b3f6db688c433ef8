import Brindlark.Ui

/// Offers to allow the edits of all chats in the project.
PillButton {
    objectName: "allowProjectEdits"
    title: "Always allow project edits"
    tip: "Allow single-file edits in all chats for this folder. Commands still need approval."
    fill: Look.hover
}
