import QtQuick
import QtWebEngine

/// A view in which the engine shows nothing of its own and grants nothing.
WebEngineView {
    id: view

    /// The QuickView that owns it.
    required property var owner

    /// Takes the index of a WebEdit.
    function edit(action: int) {
        triggerWebAction([WebEngineView.Cut, WebEngineView.Copy, WebEngineView.Paste, WebEngineView.SelectAll][action]);
    }
    function runInWorld(source: string, world: int) {
        runJavaScript(source, world);
    }
    function refuse(request) {
        request.accepted = true;
        request.dialogReject();
    }

    // Until a window hosts it.
    width: 1280
    height: 800

    // A failed load then keeps the old page.
    settings.errorPageEnabled: false
    // Else a link to mailto: starts a program, also from a frame.
    settings.unknownUrlSchemePolicy: WebEngineSettings.DisallowUnknownUrlSchemes
    settings.navigateOnDropEnabled: false
    settings.autoLoadIconsForPage: false

    onTitleChanged: titlePause.start()
    onLoadProgressChanged: owner.noteProgress(loadProgress)
    onNavigationRequested: request => owner.decide(request)
    onNewWindowRequested: request => owner.noteNewWindow(request.requestedUrl)
    onRenderProcessTerminated: owner.noteDeath()
    onJavaScriptConsoleMessage: (level, message, line, source) => {
        if (level === WebEngineView.ErrorMessageLevel)
            owner.readError(message, source, line);
        else
            owner.readConsole(message);
    }
    onContextMenuRequested: request => owner.offerMenu(request)
    onTooltipRequested: request => {
        request.accepted = true;
        owner.offerToolTip(request.type === TooltipRequest.Show ? request.text : "");
    }

    onJavaScriptDialogRequested: request => {
        request.accepted = true;
        // To refuse "Leave this page?" would keep the user on it for ever.
        if (request.type === JavaScriptDialogRequest.DialogTypeBeforeUnload)
            request.dialogAccept();
        else
            request.dialogReject();
    }
    onAuthenticationDialogRequested: request => refuse(request)
    onColorDialogRequested: request => refuse(request)
    onFileDialogRequested: request => refuse(request)
    onTouchSelectionMenuRequested: request => request.accepted = true
    onFeaturePermissionRequested: (origin, feature) => grantFeaturePermission(origin, feature, false)
    onSelectClientCertificate: selection => selection.selectNone()
    onFileSystemAccessRequested: request => request.reject()
    onQuotaRequested: request => request.reject()
    onRegisterProtocolHandlerRequested: request => request.reject()

    // Nobody accepts it, so it is refused.
    Connections {
        target: view.profile

        function onDownloadRequested(download) {
            if (download.view === view)
                view.owner.noteDownload(download.url);
        }
    }
    // A page can change its title faster than a window can show it, and would hold up the whole program.
    Timer {
        id: titlePause
        interval: 50
        onTriggered: view.owner.readHistory()
    }
}
