#pragma once

#include "engine/account/AppleChallenge.h"
#include "platform/WebPage.h"

#include <qqmlintegration.h>

/// Apple's page for one attempt to sign in. It never leaves Apple: the redirect at the end is read, not loaded.
///
/// The first signal ends the attempt. It comes from inside the page, so the object is destroyed with deleteLater().
class AppleLogin : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QObject *page READ page CONSTANT)
    Q_PROPERTY(QString host READ host CONSTANT)

public:
    AppleLogin(WebEngine &engine, const BackendSettings &settings, QObject *parent);

    QObject *page() { return &m_page; }
    QString host() const { return m_challenge.url().host(); }

    void begin() { m_page.load(m_challenge.url()); }

signals:
    /// With the body for the backend's route "login".
    void succeeded(const QJsonObject &credential);
    void failed(const QString &sentence);

private:
    bool allows(const WebNavigation &navigation);
    void noteFailure(const QUrl &url, const QString &sentence);

    const AppleChallenge m_challenge;
    /// False while the web engine has not started.
    bool m_hasView = false;
    WebPage m_page;
};
