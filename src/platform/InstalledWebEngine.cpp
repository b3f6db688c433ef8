#include "platform/InstalledWebEngine.h"

#include "base/Problem.h"
#include "platform/Resources.h"

#include <QDir>
#include <QLibrary>

#include <sys/stat.h>
#include <unistd.h>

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
        const bool isNoise = type == QtInfoMsg || text.endsWith(u"You should not use it as a QML type.") ||
                             text.contains(u"AA_ShareOpenGLContexts") ||
                             text.startsWith(u"QtWebEngineQuick::initialize()");
        if (!isNoise)
            former(type, context, text);
    }

    static inline QtMessageHandler former;
};
}

static Problem missingWebEngine()
{
    return Problem(u"Web pages can’t be shown, because the web engine could not be started."_s);
}

InstalledWebEngine::InstalledWebEngine(const QString &profileFolder)
    : m_profileFolder(profileFolder)
    , m_library(Resources::helper(u"web/libbrindlark-web.so"_s))
{
    m_library.open(QFile::ReadOnly);
}

std::unique_ptr<WebView> InstalledWebEngine::makeView(WebViewListener &listener, const WebViewOptions &options)
{
    if (!m_engine)
        start();
    std::unique_ptr<WebView> view = m_engine->makeView(listener, options);
    if (!view)
        throw missingWebEngine();
    return view;
}

// The descriptor only where it is needed: by that name a debugger does not find the library.
QString InstalledWebEngine::libraryPath() const
{
    struct stat status = {};
    const bool isReplaced = fstat(m_library.handle(), &status) == 0 && status.st_nlink == 0;
    return isReplaced ? u"/proc/self/fd/%1"_s.arg(m_library.handle()) : m_library.fileName();
}

void InstalledWebEngine::start()
{
    // The engine's sandbox doesn't work for root, and it would end the whole process. We never switch it off.
    if (geteuid() == 0 && !qEnvironmentVariableIsSet("QTWEBENGINE_DISABLE_SANDBOX"))
        throw Problem(u"Web pages can’t be shown while Brindlark runs as root."_s);
    // Without shared memory the engine would end the process, too.
    if (access("/dev/shm", W_OK | X_OK) != 0)
        throw Problem(u"Web pages can’t be shown, because you may not write to /dev/shm."_s);

    constexpr auto ownerOnly = QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner;
    QDir().mkdir(m_profileFolder, ownerOnly);
    if (!QFile::setPermissions(m_profileFolder, ownerOnly))
        throw Problem(u"Web pages can’t be shown, because the folder for their cookies could not be made."_s);

    const Hush hush;
    QLibrary library(libraryPath());
    auto *make = reinterpret_cast<Entry *>(library.resolve(entry));
    if (!make) {
        qWarning().noquote() << library.errorString();
        throw missingWebEngine();
    }
    m_engine.reset(make(m_profileFolder));
}
