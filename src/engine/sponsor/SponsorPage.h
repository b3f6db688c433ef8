#pragma once

#include "engine/sponsor/SponsorSummary.h"
#include "platform/Http.h"

#include <QJsonValue>
#include <QStringList>
#include <QUuid>

/// Which providers a page has asked, in their order, and whether the last of them had an ad.
struct SlotDelivery
{
    QStringList attempted = {};
    bool filled = false;

    bool operator==(const SlotDelivery &) const = default;
};

/// The small page that shows a provider's ad, and what it may say to us. Its script is trusted with nothing.
namespace SponsorPage {
/// Made of `resources/sponsor`. A file that is missing there counts as empty.
QString text(bool workingBanner, const QUuid &placement, const SponsorSummary &summary);

// Each gives std::nullopt unless the message is exactly of its kind.
std::optional<SlotDelivery> deliveryIn(const QJsonValue &message);
std::optional<QString> statusIn(const QJsonValue &message);
/// From 0 to 100.
std::optional<double> heightIn(const QJsonValue &message);
/// What the page wants to ask the site, with the token that the page doesn't have.
std::optional<HttpRequest> requestIn(const QJsonValue &message, const QUrl &site, const QString &token);
}
