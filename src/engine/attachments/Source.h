#pragma once

#include "base/Record.h"

#include <QByteArray>
#include <QString>
#include <QUrl>
#include <QUuid>

#include <array>
#include <optional>
#include <variant>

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

    /// Where it leads, if it is a link: named by a web address, and neither picked on a page nor from the project.
    std::optional<QUrl> address() const;

    /// Sources with equal keys are listed once: the name of a link, the id of any other.
    using Key = std::variant<QString, QUuid>;
    Key key() const;

    /// A link is shown without its scheme.
    QString displayName() const;
    /// The name of its icon.
    QString symbol() const;
};
BOOST_DESCRIBE_STRUCT(Source::Element, (), (page, selector))
BOOST_DESCRIBE_STRUCT(Source, (), (id, name, text, thumbnail, element, projectPath))
