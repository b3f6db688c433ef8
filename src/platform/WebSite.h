#pragma once

#include <QFile>
#include <QUrl>

#include <memory>
#include <optional>

/// Gives a page its files under the private scheme, where an ordinary page has a server.
class WebSite
{
public:
    static constexpr QLatin1StringView scheme{"morviksite"};

    struct Resource
    {
        /// The MIME type. All text is UTF-8.
        QByteArray type;
        QByteArray bytes;
        /// Replaces `bytes`. The engine reads what it needs of it, on a thread of its own.
        std::unique_ptr<QFile> file;
    };

    /// Called on the main thread. With std::nullopt the request fails.
    virtual std::optional<Resource> serve(const QUrl &address) = 0;

protected:
    ~WebSite() = default;
};
