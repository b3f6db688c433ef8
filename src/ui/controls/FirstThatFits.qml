import QtQuick

/// Shows the first of its children whose implicitWidth fits its width, or else the last, which is then made to fit.
///
/// It wants the width of its first child and the height of the one that is shown. It sets the children's `width`,
/// `opacity`, `enabled` and `y`: a Row or a layout that is hidden measures nothing, so the others are put out of sight.
Item {
    id: chooser

    readonly property Item shown: {
        const all = Array.from(children);
        return all.find(child => child.implicitWidth <= width) ?? all.pop() ?? null;
    }

    implicitWidth: children[0]?.implicitWidth ?? 0
    implicitHeight: shown?.implicitHeight ?? 0

    Component.onCompleted: {
        for (const child of Array.from(children)) {
            child.enabled = Qt.binding(() => child === chooser.shown);
            child.opacity = Qt.binding(() => child === chooser.shown ? 1 : 0);
            child.y = Qt.binding(() => child === chooser.shown ? Math.round((chooser.height - child.height) / 2) : -1e5);
        }
        const last = children[children.length - 1];
        last.width = Qt.binding(() => Math.min(last.implicitWidth, chooser.width));
    }
}
