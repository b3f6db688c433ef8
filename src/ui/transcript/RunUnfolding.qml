import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Opens and closes a run of tool calls. Its steps are rows of their own, which all move by this one animation.
SequentialAnimation {
    id: unfolding

    required property TranscriptRows rows

    /// Of the heading, in the list.
    property int row
    property var line
    property int run
    property bool opens
    property real progress: 1

    function toggle(atRow: int, ofLine: var, ofRun: int, isExpanded: bool) {
        const isTurningBack = isMoving(ofLine, ofRun);
        const willOpen = isTurningBack ? !opens : !isExpanded;
        complete();
        row = atRow;
        line = ofLine;
        run = ofRun;
        opens = willOpen;
        progress = opens ? 0 : 1;
        start();
        if (opens)
            rows.expand(line, run, true);
    }

    function isMoving(ofLine: var, ofRun: int): bool {
        return running && run === ofRun && String(line) === String(ofLine);
    }

    /// From 0 for a closed run to 1 for an open one.
    function openness(ofLine: var, ofRun: int, isExpanded: bool): real {
        return isMoving(ofLine, ofRun) ? progress : isExpanded ? 1 : 0;
    }

    Ease {
        target: unfolding
        property: "progress"
        to: unfolding.opens ? 1 : 0
        duration: Look.time(150)
    }
    ScriptAction {
        script: unfolding.rows.expand(unfolding.line, unfolding.run, unfolding.opens)
    }
}
