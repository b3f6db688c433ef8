#pragma once

#include "base/Date.h"
#include "base/GrowingText.h"
#include "base/Record.h"
#include "base/useLargePages.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QMap>
#include <QRegularExpression>
#include <QSet>
#include <QUrl>
#include <QUuid>

#include <simdjson.h>

#include <concepts>
#include <optional>
#include <stdexcept>

/// JSON that does not fit the record, such as "threads[3].lines[0].id is missing".
class JsonError : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};

/// Reads values from parsed JSON. To support another type, add a `read` here and a `write` to JsonWriter.
class JsonReader
{
public:
    using Json = simdjson::dom::element;

    static void read(Json json, bool &value) { value = get<bool>(json); }
    static void read(Json json, double &value) { value = get<double>(json); }
    static void read(Json json, Date &value) { value.seconds = get<double>(json); }
    static void read(Json json, QString &value) { value = QString::fromUtf8(text(json)); }
    static void read(Json json, GrowingText &value) { value = QString::fromUtf8(text(json)); }
    static void read(Json json, QUrl &value) { value = QUrl::fromEncoded(text(json)); }

    template <std::integral T>
    static void read(Json json, T &value)
    {
        const auto number = get<std::conditional_t<std::is_signed_v<T>, std::int64_t, std::uint64_t>>(json);
        if (!std::in_range<T>(number))
            throw JsonError(" is out of range");
        value = static_cast<T>(number);
    }

    static void read(Json json, QUuid &value)
    {
        const QByteArray id = text(json);
        value = QUuid::fromString(id);
        if (value.isNull() && id != QUuid().toByteArray(QUuid::WithoutBraces))
            throw JsonError(" is not a UUID");
    }

    static void read(Json json, QByteArray &value)
    {
        const auto decoded = QByteArray::fromBase64Encoding(text(json), QByteArray::AbortOnBase64DecodingErrors);
        if (!decoded)
            throw JsonError(" is not Base64");
        value = *decoded;
    }

    static void read(Json json, QJsonObject &value)
    {
        const std::string object = simdjson::minify(get<simdjson::dom::object>(json));
        value = QJsonDocument::fromJson(QByteArray::fromStdString(object)).object();
    }

    /// A type with a form of its own has `QJsonObject toJson() const` and `static T fromJson(const QJsonObject &)`.
    template <class T>
        requires requires(QJsonObject json) { T::fromJson(json); }
    static void read(Json json, T &value)
    {
        QJsonObject object;
        read(json, object);
        value = T::fromJson(object);
    }

    template <class Enum>
        requires std::is_enum_v<Enum>
    static void read(Json json, Enum &value)
    {
        const QByteArray wanted = text(json);
        bool found = false;
        boost::mp11::mp_for_each<boost::describe::describe_enumerators<Enum>>([&](auto enumerator) {
            if (textOf(enumerator.value) == wanted) {
                value = enumerator.value;
                found = true;
            }
        });
        if (!found)
            throw JsonError(" has the unknown value \"" + wanted.toStdString() + '"');
    }

    template <class T>
    static void read(Json json, std::optional<T> &value)
    {
        if (json.is_null())
            value.reset();
        else
            read(json, value.emplace(T{}));
    }

    template <class T>
    static void read(Json json, QList<T> &list)
    {
        list.clear();
        const auto elements = get<simdjson::dom::array>(json);
        list.reserve(qsizetype(elements.size()));
        for (const Json element : elements) {
            const std::string place = '[' + std::to_string(list.size()) + ']';
            readAt(place, element, list.emplaceBack(blank<T>()));
        }
    }

    template <class T>
    static void read(Json json, QSet<T> &set)
    {
        QList<T> list;
        read(json, list);
        set = QSet<T>(list.cbegin(), list.cend());
    }

    template <class T>
    static void read(Json json, QMap<QString, T> &map)
    {
        map.clear();
        for (const auto [key, value] : get<simdjson::dom::object>(json))
            readAt(key, value, map[QString::fromUtf8(key.data(), qsizetype(key.size()))]);
    }

    /// A flat list: key, value, key, value.
    template <class T>
    static void read(Json json, QMap<QUuid, T> &map)
    {
        map.clear();
        const auto list = get<simdjson::dom::array>(json);
        if (list.size() % 2 != 0)
            throw JsonError(" has a key without a value");
        for (auto entry = list.begin(); entry != list.end(); ++entry) {
            QUuid key;
            read(*entry, key);
            ++entry;
            readAt('[' + key.toString(QUuid::WithoutBraces).toStdString() + ']', *entry, map[key]);
        }
    }

    /// Keys that are no fields are ignored.
    template <Record T>
    static void read(Json json, T &record)
    {
        const auto object = get<simdjson::dom::object>(json);
        forEachField<T>([&]<class Field>(Field) {
            constexpr std::string_view name = storedName<T, Field>();
            auto &value = record.*Field::pointer;
            Json found;
            const bool isThere = object[name].get(found) == simdjson::SUCCESS;
            if (isRequired<T, Field>() && !isThere)
                throw JsonError(std::string(name) + " is missing");
            if (isRequired<T, Field>() || (isThere && !found.is_null()))
                readAt(name, found, value);
            else
                value = std::remove_cvref_t<decltype(value)>(); // What a new record would have here was never stored.
        });
    }

private:
    // Skips the default initialisers of a record, whose fields are all read anyway. A random id takes longer to make
    // than the rest of a message to read.
    template <class T>
    static T blank()
    {
        if constexpr (Record<T>) {
            return []<template <class...> class List, class... Fields>(List<Fields...>) {
                return T{blank<std::remove_cvref_t<decltype(std::declval<T>().*Fields::pointer)>>()...};
            }(FieldsOf<T>());
        } else {
            return T();
        }
    }

    // Prepends the JSON path to an error's text: "lines" and "[0].id is missing" make "lines[0].id is missing".
    template <class T>
    static void readAt(std::string_view place, Json json, T &value)
    {
        try {
            read(json, value);
        } catch (const JsonError &error) {
            const std::string inner = error.what();
            const bool beginsWithField = inner[0] != '[' && inner[0] != ' ';
            throw JsonError(std::string(place) + (beginsWithField ? "." : "") + inner);
        }
    }

    template <class T>
    static T get(Json json)
    {
        T value;
        if (json.get(value) != simdjson::SUCCESS)
            throw JsonError(" has the wrong type");
        return value;
    }

    // The parser owns these bytes: copy what outlives it.
    static QByteArray text(Json json)
    {
        const auto utf8 = get<std::string_view>(json);
        return QByteArray::fromRawData(utf8.data(), qsizetype(utf8.size()));
    }
};

// JavaScript writes an emoji that was cut in half as \ud83d alone, which the parser refuses.
inline QByteArray withoutHalfEmoji(const QByteArray &json)
{
    // The first part skips whole emoji and all other escapes, so that "\\ud83d" stays as it is.
    static const QRegularExpression half(
        R"(\\(?:u[dD][89abAB]..\\u[dD][c-fC-F]..|[^u])(*SKIP)(*FAIL)|\\u[dD][89a-fA-F]..)");
    return QString::fromUtf8(json).replace(half, "\\ufffd").toUtf8();
}

template <Record T>
T fromJson(QByteArray json)
{
    // The parser looks a little past the end. With room for that it needs no copy of the text.
    json.reserve(json.size() + qsizetype(simdjson::SIMDJSON_PADDING));
    simdjson::dom::parser parser;
    const std::size_t size = std::size_t(json.size());
    if (parser.allocate(size) != simdjson::SUCCESS || parser.doc.allocate(size) != simdjson::SUCCESS)
        throw std::bad_alloc();
    useLargePages(parser.implementation->structural_indexes.get(), size * sizeof(std::uint32_t));
    useLargePages(parser.doc.tape.get(), size * sizeof(std::uint64_t));
    useLargePages(parser.doc.string_buf.get(), size);
    auto root = parser.parse(json.constData(), json.size(), false);
    if (root.error() == simdjson::STRING_ERROR) {
        json = withoutHalfEmoji(json);
        root = parser.parse(json.constData(), json.size());
    }
    if (!root.is_object())
        throw JsonError("The text is not a JSON object");
    T record{};
    JsonReader::read(root.value_unsafe(), record);
    return record;
}
