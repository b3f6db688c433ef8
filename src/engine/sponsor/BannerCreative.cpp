/*
 * Picks a banner out of the backend's answer and fetches a small picture for it. decode() goes
 * through the offers in order, drops those that are for another place, malformed, invalid or
 * already seen, and returns the first one left. The addresses from imageURLs() can then go to
 * thumbnail(), which tries them one by one until a picture can be decoded.
 */
#include "engine/sponsor/BannerCreative.h"

#include "base/inBackground.h"
#include "base/JsonReader.h"
#include "engine/attachments/pictureFormat.h"
#include "engine/sponsor/GravityBanner.h"
#include "engine/sponsor/replyOrNone.h"
#include "engine/sponsor/safeAddress.h"

#include <QBuffer>
#include <QImageReader>
#include <QJsonArray>

using namespace std::chrono_literals;

static constexpr qint64 longestPicture = 2'000'000;
static constexpr QSize largestThumbnail(96, 96);

bool BannerCreative::isValid() const
{
    // The texts are joined before trimming, so one that isn't blank is enough.
    return !safeAddress(clickUrl).isEmpty() && !(adText.value_or(QString()) + title + brandName).trimmed().isEmpty();
}

QList<QUrl> BannerCreative::imageURLs() const
{
    QList<QUrl> addresses;
    for (const QUrl &address : {safeAddress(brandImage), safeAddress(favicon)}) {
        // The same address may serve as both pictures; listing it once saves thumbnail() a second
        // try.
        if (!address.isEmpty() && !addresses.contains(address))
            addresses.append(address);
    }
    return addresses;
}

static std::optional<BannerCreative> creativeIn(const QJsonObject &offer)
{
    const auto allows = [&offer](QStringView key, QLatin1StringView ours) {
        // An offer that doesn't name its place passes; one that names another is refused.
        return !offer.contains(key) || offer[key] == ours;
    };
    if (!allows(u"placement_id", GravityBanner::placementID) || !allows(u"placement", GravityBanner::placement))
        return std::nullopt;
    try {
        return fromJson<BannerCreative>(QJsonDocument(offer).toJson(QJsonDocument::Compact));
    } catch (const JsonError &) {
        // A malformed offer counts as none, so that decode() can go on to the next.
        return std::nullopt;
    }
}

std::optional<BannerCreative> BannerCreative::decode(const QByteArray &answer, const QSet<QUrl> &seen)
{
    const QJsonDocument json = QJsonDocument::fromJson(answer);
    // A single object is treated as a list of one. Unreadable JSON gives an empty object, which
    // has no click address.
    const QJsonArray offers = json.isArray() ? json.array() : QJsonArray{json.object()};
    for (const QJsonValue &offer : offers) {
        const std::optional<BannerCreative> creative = creativeIn(offer.toObject());
        // Addresses are compared in the form that safeAddress() gives them, so `seen` has to hold
        // that form too.
        if (creative && creative->isValid() && !seen.contains(safeAddress(creative->impUrl)))
            return creative;
    }
    return std::nullopt;
}

static bool mayBePicture(const HttpReply &head)
{
    // A missing content-length reads as 0 and passes; the request's mostBytes is then the limit
    // that counts.
    return head.status == 200 && head.headers.value("content-length").toLongLong() <= longestPicture;
}

static QByteArray thumbnailOf(QByteArray picture)
{
    const QByteArray format = pictureFormat(picture);
    if (!QByteArrayList{"png", "jpeg", "gif", "ico", "webp"}.contains(format))
        return {};
    QBuffer source(&picture);
    QImageReader reader(&source, format);
    // The format was found from the bytes and is one of the five above; with detection on, Qt
    // could choose another decoder.
    reader.setAutoDetectImageFormat(false);
    reader.setAutoTransform(true);
    // Only shrinks: 200 × 100 becomes 96 × 48, and 48 × 48 stays. 1000 × 2 would come out as 96 ×
    // 0, which expandedTo() makes 96 × 1.
    if (const QSize size = reader.size(); size.boundedTo(largestThumbnail) != size)
        reader.setScaledSize(size.scaled(largestThumbnail, Qt::KeepAspectRatio).expandedTo({1, 1}));
    QBuffer png;
    // A failed read gives a null image, which save() refuses, so the result is empty.
    return reader.read().save(&png, "PNG") ? png.data() : QByteArray();
}

// The list is taken by value because the coroutine still needs it after it has been suspended.
// `http` is a reference and must outlive the task.
Task<QByteArray> BannerCreative::thumbnail(QList<QUrl> addresses, Http &http)
{
    for (const QUrl &address : addresses) {
        const HttpRequest request{.url = address, .limit = 5s, .mostBytes = longestPicture, .wantsBody = &mayBePicture};
        const HttpReply reply = co_await replyOrNone(http, request);
        // A failed fetch with an empty body ends here too: it has no known format, so the next
        // address is tried.
        const QByteArray png = co_await inBackground(&thumbnailOf, reply.body);
        if (!png.isEmpty())
            co_return png;
    }
    co_return QByteArray();
}
