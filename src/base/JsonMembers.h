#pragma once

#include <QByteArrayView>
#include <QList>

/// One "name": value of an object, as it stands in the text.
struct JsonMember
{
    QByteArrayView name;
    QByteArrayView value;
};

/// The members of a JSON object, in their order. Nothing when the text is anything else.
///
/// Reads the whole text once and strictly, but builds nothing of what is inside the values. That is several times as
/// fast as parsing a conversation of 15 MB, and numbers keep all their digits.
std::optional<QList<JsonMember>> membersOf(QByteArrayView json);

/// The text that a JSON string stands for, in UTF-8. Empty for any other value.
QByteArray textOfJson(QByteArrayView value);
