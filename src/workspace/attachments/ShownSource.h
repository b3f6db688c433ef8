#pragma once

#include "engine/attachments/Source.h"

/// A source as views read it.
struct ShownSource
{
    QUuid id;
    QString name;
    QString displayName;
    QString symbol;
    QString text;
    /// The start of the text, as one line.
    QString excerpt;
    QByteArray thumbnail;
    std::optional<Source::Element> element;
    bool isLink = false;
    /// It is still being read, and has no text yet.
    bool isPending = false;

    bool operator==(const ShownSource &) const = default;

    static ShownSource of(const Source &source, bool isPending = false);
};
BOOST_DESCRIBE_STRUCT(
    ShownSource, (), (id, name, displayName, symbol, text, excerpt, thumbnail, element, isLink, isPending))

/// A row of a list of sources. It has the source as one value, which its view still has while it fades out.
struct SourceRow
{
    QUuid id;
    ShownSource source;

    bool operator==(const SourceRow &) const = default;

    static QList<SourceRow> of(const QList<Source> &sources, const QSet<QUuid> &pending = {});
};
BOOST_DESCRIBE_STRUCT(SourceRow, (), (id, source))
