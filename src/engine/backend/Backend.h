#pragma once

#include "engine/backend/Account.h"
#include "engine/backend/AdDelivery.h"
#include "engine/backend/TokenReceipt.h"
#include "platform/Http.h"

#include <QJsonObject>

class Settings;

/// The service behind the program: accounts, their usage, and small reports of which the user hears nothing.
class Backend
{
public:
    Backend(Http &http, Settings &settings, const QUrl &address);

    /// Calls a route that answers with an account: "signup", "login" and "login/google" without a token, and "account".
    Task<Account> requestAccount(QString route, QJsonObject body = {}, QString token = {});
    /// The client id under which Google knows the program.
    Task<QString> googleClient();

    /// Returns when the backend has the receipt, or after four seconds without it.
    Task<> settle(TokenReceipt receipt, QString token);
    /// Tries twice.
    Task<> report(AdDelivery delivery, QString token);

    /// For the routes that other features call: hand it to the Http, with a body of your own if it needs one.
    HttpRequest request(const QByteArray &method, const QString &route, const QString &token = {}) const;
    /// The client that reaches the backend and its site.
    Http &http() const { return m_http; }

    /// Tells this computer's installation from others of the same account.
    QString installation() const;

private:
    HttpRequest post(const QString &route, const QString &token, const QByteArray &json) const;
    bool canReport(const QString &token) const;
    Task<bool> isDelivered(HttpRequest request);

    Http &m_http;
    Settings &m_settings;
    QString m_address;
};
