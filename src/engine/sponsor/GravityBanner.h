#pragma once

#include "engine/sponsor/SponsorTopic.h"
#include "platform/Http.h"

#include <QUuid>

class Backend;

/// How the backend is asked for a banner of the provider Gravity. No word of the conversation is sent.
namespace GravityBanner {
/// By these the backend and the provider know the place above the composer.
inline constexpr QLatin1StringView placement{"bottom_page"};
inline constexpr QLatin1StringView placementID{"mac-chat-working"};

/// For one of a turn's rotating banners the backend writes to the provider itself. For a turn's single banner it hands
/// our text on.
HttpRequest request(const Backend &backend, const QUuid &turn, const QString &token, bool rotating, SponsorTopic topic);

/// Stands for every conversation of this topic.
QString sentence(SponsorTopic topic);
}
