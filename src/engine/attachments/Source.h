#pragma once

#include "base/Record.h"

#include <QByteArray>
#include <QString>
#include <QUuid>

#include <array>
#include <optional>

/// A text that is attached to a message.
struct Source
{
    /// Something that the user has picked on a page.
    struct Element
    {
        QString page;
        QString selector;

        bool operator==(const Element &) const = default;
    };

    QUuid id = QUuid::createUuid();
    /// The name of a file, or the whole address of a link.
    QString name = {};
    /// What the model reads.
    QString text = {};
    /// A small PNG, for a screenshot.
    QByteArray thumbnail = {};
    std::optional<Element> element = {};
    /// For a selection from a file of the project: the file, relative to the project.
    QString projectPath = {};

    static constexpr std::array required{"id", "name", "text"};
    bool operator==(const Source &) const = default;
};
BOOST_DESCRIBE_STRUCT(Source::Element, (), (page, selector))
BOOST_DESCRIBE_STRUCT(Source, (), (id, name, text, thumbnail, element, projectPath))
