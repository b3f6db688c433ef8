#pragma once

#include "base/Record.h"

#include <QStringView>

#include <optional>

/// The coarse subject of a conversation. It is all that the provider of a banner learns of it.
enum class SponsorTopic { deployment, mobile, database, testing, design, web, git, software };
BOOST_DESCRIBE_ENUM(SponsorTopic, deployment, mobile, database, testing, design, web, git, software)

/// By whole words, in any case. A text with a sensitive word has no topic, and nothing sponsored may come of it.
std::optional<SponsorTopic> classify(QStringView text);
