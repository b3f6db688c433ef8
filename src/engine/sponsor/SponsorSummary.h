#pragma once

#include "base/Record.h"
#include "base/Task.h"

#include <QString>

#include <optional>

/// Two short lines about a message and its reply. They are all that a sponsor's page learns of the conversation.
struct SponsorSummary
{
    QString question;
    QString answer;

    bool operator==(const SponsorSummary &) const = default;

    /// Lets the private model write one, through a worker that ends with the task. Gives std::nullopt after any
    /// failure, and when a line is empty, long or sensitive.
    static Task<std::optional<SponsorSummary>> generate(QString token, QString message, QString reply);

    /// As an expression that can stand inside a script element.
    QString scriptValue() const;
};
BOOST_DESCRIBE_STRUCT(SponsorSummary, (), (question, answer))
