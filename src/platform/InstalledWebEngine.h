#pragma once

#include "platform/WebEngine.h"

#include <QFile>

/// The engine in the library that comes with the program (src/web), which is loaded for the first view: merely linking
/// it would cost every start 70 ms and 22 MB.
///
/// A program that draws with OpenGL sets `Qt::AA_ShareOpenGLContexts` before it makes the application.
class InstalledWebEngine final : public WebEngine
{
public:
    /// What the library exports under the name `entry`. Gives a new engine.
    using Entry = WebEngine *(const QString &profileFolder);
    static constexpr auto entry = "makeWebEngine";

    /// Pages keep their cookies, storage and cache in `profileFolder`, which is made for the first view.
    explicit InstalledWebEngine(const QString &profileFolder);

    std::unique_ptr<WebView> makeView(WebViewListener &listener, const WebViewOptions &options) override;

private:
    void start();
    QString libraryPath() const;

    QString m_profileFolder;
    /// Open from the start on, because an update may replace it by one that fits only the new program.
    QFile m_library;
    std::unique_ptr<WebEngine> m_engine;
};
