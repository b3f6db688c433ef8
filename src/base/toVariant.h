#pragma once

#include "base/Date.h"
#include "base/GrowingText.h"
#include "base/Record.h"

#include <QVariant>

#include <concepts>
#include <optional>
#include <variant>

/// A value as views read it: a record as an object with its fields, a missing value as undefined, an enum as its text.
template <class T>
QVariant toVariant(const T &value)
{
    return QVariant::fromValue(value);
}

inline QVariant toVariant(const Date &date)
{
    return date.toDateTime();
}

inline QVariant toVariant(const GrowingText &text)
{
    return QString(text);
}

template <class Enum>
    requires std::is_enum_v<Enum>
QVariant toVariant(const Enum &value)
{
    return QString::fromUtf8(textOf(value));
}

template <Record T>
QVariant toVariant(const T &record);

template <class T>
QVariant toVariant(const std::optional<T> &value)
{
    return value ? toVariant(*value) : QVariant();
}

template <class... T>
QVariant toVariant(const std::variant<T...> &value)
{
    return std::visit([](const auto &held) { return toVariant(held); }, value);
}

template <Record T>
QVariant toVariant(const QList<T> &records)
{
    QVariantList list;
    for (const T &record : records)
        list.append(toVariant(record));
    return list;
}

template <Record T>
QVariant toVariant(const T &record)
{
    QVariantMap object;
    forEachField<T>([&](auto field) { object[field.name] = toVariant(record.*field.pointer); });
    return object;
}
