#include "workspace/account/AppleLogin.h"

#include "engine/backend/BackendSettings.h"

using namespace Qt::StringLiterals;

static WebViewOptions applePageOptions(const BackendSettings &settings)
{
    return {.isOffTheRecord = true, .trustedCertificate = settings.ownCertificate().certificates.value(0).toDer()};
}

AppleLogin::AppleLogin(WebEngine &engine, const BackendSettings &settings, QObject *parent)
    : QObject(parent)
    , m_challenge{settings}
    , m_page(engine, std::bind_front(&AppleLogin::allows, this), {}, applePageOptions(settings))
{
    connect(&m_page, &WebPage::itemChanged, this, [this] { m_hasView = true; });
    connect(&m_page, &WebPage::failed, this, &AppleLogin::noteFailure);
    connect(&m_page, &WebPage::gaveNothing, this, [this](const QUrl &url) {
        // Else an empty sheet would stay.
        if (m_page.url().isEmpty())
            noteFailure(url, {});
    });
}

bool AppleLogin::allows(const WebNavigation &navigation)
{
    if (navigation.target != WebNavigation::Target::mainFrame || m_challenge.isApplePage(navigation.url))
        return true;
    try {
        emit succeeded(m_challenge.credential(navigation.url));
    } catch (const Problem &problem) {
        emit failed(problem.sentence());
    }
    return false;
}

void AppleLogin::noteFailure(const QUrl &url, const QString &sentence)
{
    if (!m_hasView)
        emit failed(sentence);
    // A page that has arrived may work without what is missing.
    else if (!url.isEmpty())
        emit failed(u"Couldn’t connect to Apple. Try again."_s);
}
