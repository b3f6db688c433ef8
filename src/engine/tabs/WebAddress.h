#pragma once

#include <QUrl>

#include <optional>

namespace WebAddress {
/// Completes what a person or the agent gives as a web address: "example.com" with HTTPS, "localhost:5173" with HTTP.
/// `std::nullopt` for any other scheme, and for an address with a user or a password.
std::optional<QUrl> url(const QString &text);
/// The same test for an address that is whole already.
std::optional<QUrl> ofLink(const QUrl &link);
/// For a place that only names an address: at most 120 characters, but any host whole. A page can give itself an
/// address of two million.
QString brief(const QUrl &url);
}
