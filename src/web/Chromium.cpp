#include "platform/InstalledWebEngine.h"
#include "web/QuickView.h"

#include <QDir>
#include <QFile>
#include <QOpenGLContext>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickWebEngineProfile>
#include <qtwebenginequickglobal.h>

using namespace Qt::StringLiterals;

namespace {
/// Outlives its views.
class Chromium final : public WebEngine
{
public:
    explicit Chromium(const QString &profileFolder)
    {
        m_profile.setStorageName(u"Browser"_s);
        m_profile.setPersistentStoragePath(profileFolder);
        // Pages are kept in memory only, so that none outlives its chat. Earlier versions kept them here.
        const QString cache = profileFolder + u"/Cache"_s;
        QDir(cache).removeRecursively();
        m_profile.setCachePath(cache);
        m_profile.setHttpCacheType(QQuickWebEngineProfile::MemoryHttpCache);
        m_profile.setOffTheRecord(false);
        QFile view(u":/web/QuietView.qml"_s);
        view.open(QFile::ReadOnly);
        // Without an address Qt keeps no compiled copy on the disk.
        m_component.setData(view.readAll(), {});
        // The component is compiled. Without a path the view doesn't find Qt's own popups, such as that for a field's
        // suggestions, which would take the page's texts for markup.
        m_qml.setImportPathList({});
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
    QQmlComponent m_component{&m_qml};
    /// Nobody accepts its downloads, so they are refused.
    QQuickWebEngineProfile m_profile;
};
}

namespace {
/// While it lives, an engine that starts will have light pages, like the window around them. Since Qt 6.5 they would
/// follow the desktop. It leaves no trace in the environment, from which the user's own browser could read the same.
class LightPages
{
public:
    LightPages() { qputenv(variable, "--blink-settings=preferredColorScheme=1 " + m_former); }
    ~LightPages() { m_former.isNull() ? qunsetenv(variable) : qputenv(variable, m_former); }

private:
    static constexpr auto variable = "QTWEBENGINE_CHROMIUM_FLAGS";
    const QByteArray m_former = qgetenv(variable);
};
}

extern "C" Q_DECL_EXPORT InstalledWebEngine::Entry makeWebEngine;

WebEngine *makeWebEngine(const QString &profileFolder)
{
    // The engine crashes without a shared context, although it doesn't use one when we draw by software.
    if (!QOpenGLContext::globalShareContext())
        QtWebEngineQuick::initialize();
    SiteProfile::registerScheme();
    const LightPages light;
    return new Chromium(profileFolder);
}
