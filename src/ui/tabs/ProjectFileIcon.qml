import QtQuick
import Brindlark.Ui

/// The icon of a file, chosen and coloured by its extension.
Icon {
    /// Its path or its name.
    required property string file

    readonly property var badge: {
        switch (/[^/]\.([^./]+)$/.exec(file)?.[1].toLowerCase()) {
        case "js": case "mjs": case "cjs":
            return {name: "javaScript", color: "#9e6605"};
        case "ts": case "mts": case "cts":
            return {name: "typescript", color: Look.accent};
        case "html": case "htm":
            return {name: "html5", color: "#cc4f21"};
        case "css": case "scss": case "less":
            return {name: "css3", color: Look.accent};
        case "json":
            return {name: "braces", color: Look.added};
        case "py":
            return {name: "python", color: Look.accent};
        case "tsx": case "jsx":
            return {name: "react", color: "#0a788a"};
        case "swift":
            return {name: "fileCode", color: Look.orange};
        default:
            return {name: "file01", color: Look.subtle};
        }
    }

    width: 16
    fillMode: Image.PreserveAspectFit
    name: badge.name
    color: badge.color
}
