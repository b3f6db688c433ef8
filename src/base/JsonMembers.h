#pragma once

#include <QByteArrayView>
#include <QList>

#include <optional>

/// One "name": value of an object, as it stands in the text.
struct JsonMember
{
    QByteArrayView name;
    QByteArrayView value;
};

/// The members of a JSON object, in their order. Returns std::nullopt when the text is anything else.
///
/// Reads the whole text once and strictly, but builds nothing of what is inside the values: for a conversation of 15 MB
/// that is twice as fast as parsing, and needs no memory.
std::optional<QList<JsonMember>> membersOf(QByteArrayView json);

/// The text that a JSON string stands for, in UTF-8. Empty for any other value.
QByteArray textOfJson(QByteArrayView value);
