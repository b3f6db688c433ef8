#pragma once

#include "base/Record.h"
#include "base/Task.h"

#include <QSet>
#include <QUrl>

#include <optional>

class Http;

/// One banner, as the backend hands it on from the provider. The addresses are as they came: see safeAddress().
struct BannerCreative
{
    QString brandName = {};
    QString title = {};
    std::optional<QString> adText = {};
    QString clickUrl = {};
    /// Is fetched once the banner has been seen.
    QString impUrl = {};
    QString brandImage = {};
    QString favicon = {};

    static constexpr std::array required{"clickUrl"};

    bool operator==(const BannerCreative &) const = default;

    /// It has a safe address and something to read.
    bool isValid() const;
    /// The safe ones, the better picture first.
    QList<QUrl> imageURLs() const;

    /// The first valid one of an answer that is meant for our place, and whose impression is not among `seen`.
    static std::optional<BannerCreative> decode(const QByteArray &answer, const QSet<QUrl> &seen);
    /// The first picture that can be had, as a PNG of at most 96 × 96. Empty when there is none.
    static Task<QByteArray> thumbnail(QList<QUrl> addresses, Http &http);
};
BOOST_DESCRIBE_STRUCT(BannerCreative, (), (brandName, title, adText, clickUrl, impUrl, brandImage, favicon))
