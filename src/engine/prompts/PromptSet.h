#pragma once

#include "base/Record.h"

#include <QMap>
#include <QString>

/// What a conversation is for, as far as the instructions depend on it.
struct PromptPurpose
{
    /// In a project, and not in a side chat.
    bool coding = false;
    bool search = false;
    bool deepSeek = false;
};

/// The texts that tell the model who it is and how it works, in one version of them.
struct PromptSet
{
    int version = 0;
    QMap<QString, QString> sections = {};

    bool operator==(const PromptSet &) const = default;

    /// The sections that fit, with a blank line between them.
    QString instructions(const PromptPurpose &purpose) const;

    /// The one that comes with the program.
    static const PromptSet &builtIn();
};
BOOST_DESCRIBE_STRUCT(PromptSet, (), (version, sections))
