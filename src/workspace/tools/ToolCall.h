#pragma once

#include "workspace/tools/ToolPrompts.h"

#include <QJsonObject>
#include <QUrl>

/// One call of a tool by the model, and what the tool needs to know of the turn.
///
/// A tool checks all its arguments first, then asks the user, and only then discloses or changes anything.
struct ToolCall
{
    QJsonObject arguments;
    /// The project of the turn.
    QUrl folder;
    /// The account's.
    QString token;
    /// False once the turn of this call is no longer answered before the user's eyes.
    std::function<bool()> valid;
    ToolPrompts *prompts;

    /// Empty unless the argument is a text.
    QString text(QStringView name) const { return arguments[name].toString(); }
    /// `std::nullopt` unless the argument is a list of nothing but texts.
    std::optional<QStringList> texts(QStringView name) const;
    /// The argument "url", completed. Throws a Problem unless it is a web address with one of these schemes.
    QUrl url(const QStringList &schemes) const;

    /// These throw a Problem unless the user answers or agrees.
    Task<QString> ask(const ToolPrompt::Content &prompt) const;
    Task<QString> askConsent(const QString &title, const QString &detail) const;
    /// For an action on the screen, which needs no card while the user has enabled computer use.
    Task<QString> askToAct(const QString &title, const QString &detail) const;
};
