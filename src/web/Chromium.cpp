#include "platform/InstalledWebEngine.h"
#include "web/QuickView.h"

#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickWebEngineProfile>

using namespace Qt::StringLiterals;

namespace {
/// While it lives, drops what Qt says at each start of the engine although nothing is wrong.
class Hush
{
public:
    Hush() { former = qInstallMessageHandler(filter); }
    ~Hush() { qInstallMessageHandler(former); }

private:
    static void filter(QtMsgType type, const QMessageLogContext &context, const QString &text)
    {
        if (type != QtInfoMsg && !text.endsWith(u"You should not use it as a QML type."))
            former(type, context, text);
    }

    static inline QtMessageHandler former;
};

/// Outlives its views.
class Chromium final : public WebEngine
{
public:
    explicit Chromium(const QString &profileFolder)
    {
        m_profile.setStorageName(u"Browser"_s);
        m_profile.setPersistentStoragePath(profileFolder);
        m_profile.setCachePath(profileFolder + u"/Cache"_s);
        m_profile.setOffTheRecord(false);
    }

    std::unique_ptr<WebView> makeView(WebViewListener &listener, const WebViewOptions &options) override
    {
        auto view = std::make_unique<QuickView>(m_component, m_profile, listener, options);
        if (view->item())
            return view;
        qWarning().noquote() << m_component.errorString();
        return nullptr;
    }

private:
    // Not the window's, which may be made later and end earlier than a page.
    QQmlEngine m_qml;
    QQmlComponent m_component{&m_qml, QUrl(u"qrc:/web/QuietView.qml"_s)};
    /// Nobody accepts its downloads, so they are refused.
    QQuickWebEngineProfile m_profile;
};
}

extern "C" Q_DECL_EXPORT InstalledWebEngine::Entry makeWebEngine;

WebEngine *makeWebEngine(const QString &profileFolder)
{
    const Hush hush;
    SiteProfile::registerScheme();
    return new Chromium(profileFolder);
}
