#pragma once

#include "base/Date.h"
#include "base/Record.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QLocale>
#include <QMap>
#include <QSet>
#include <QUrl>
#include <QUuid>

#include <cmath>
#include <concepts>
#include <optional>
#include <stdexcept>

/// Writes values as compact JSON. To support another type, add a `write` here and a `read` to JsonReader.
class JsonWriter
{
public:
    QByteArray take() { return std::move(m_json); }

    void write(bool value) { m_json += value ? "true" : "false"; }
    void write(std::integral auto value) { m_json += QByteArray::number(value); }
    void write(Date value) { write(value.seconds); }
    void write(const QString &value) { writeText(value.toUtf8()); }
    void write(const QByteArray &value) { writeText(value.toBase64()); }
    void write(const QUrl &value) { writeText(value.toEncoded()); }
    void write(const QUuid &value) { writeText(value.toByteArray(QUuid::WithoutBraces).toUpper()); }
    void write(const QJsonObject &value) { m_json += QJsonDocument(value).toJson(QJsonDocument::Compact); }

    void write(double value)
    {
        // The text "inf" would make the whole file unreadable.
        if (!std::isfinite(value))
            throw std::range_error("JSON has no infinite numbers.");
        m_json += QByteArray::number(value, 'g', QLocale::FloatingPointShortest);
    }

    template <class T>
        requires requires(T value) { QJsonObject(value.toJson()); }
    void write(const T &value)
    {
        write(value.toJson());
    }

    template <class Enum>
        requires std::is_enum_v<Enum>
    void write(Enum value)
    {
        writeText(textOf(value));
    }

    template <class T>
    void write(const QList<T> &list)
    {
        m_json += '[';
        for (const T &element : list) {
            write(element);
            m_json += ',';
        }
        close(']');
    }

    template <class T>
    void write(const QSet<T> &set)
    {
        write(set.values());
    }

    template <class T>
    void write(const QMap<QString, T> &map)
    {
        m_json += '{';
        for (auto entry = map.begin(); entry != map.end(); ++entry)
            writeEntry(entry.key().toUtf8(), entry.value());
        close('}');
    }

    template <class T>
    void write(const QMap<QUuid, T> &map)
    {
        m_json += '[';
        for (auto entry = map.begin(); entry != map.end(); ++entry) {
            write(entry.key());
            m_json += ',';
            write(entry.value());
            m_json += ',';
        }
        close(']');
    }

    template <Record T>
    void write(const T &record)
    {
        m_json += '{';
        forEachField<T>([&]<class Field>(Field) {
            constexpr std::string_view name = storedName<T, Field>();
            const auto &value = record.*Field::pointer;
            if (isRequired<T, Field>() || !isEmpty(value))
                writeEntry(QByteArray::fromRawData(name.data(), name.size()), value);
        });
        close('}');
    }

    template <class T>
    void write(const std::optional<T> &value)
    {
        write(value.value());
    }

private:
    template <class T>
    void writeEntry(const QByteArray &key, const T &value)
    {
        writeText(key);
        m_json += ':';
        write(value);
        m_json += ',';
    }

    template <class T>
    static bool isEmpty(const T &value)
    {
        if constexpr (requires { value.isEmpty(); })
            return value.isEmpty();
        else if constexpr (requires { value.has_value(); })
            return !value.has_value();
        else
            return value == T();
    }

    // Copies whole stretches between the characters to escape: several times as fast as one by one.
    void writeText(const QByteArray &utf8)
    {
        m_json += '"';
        qsizetype copied = 0;
        for (qsizetype i = 0; i < utf8.size(); ++i) {
            const char c = utf8[i];
            if (static_cast<unsigned char>(c) >= ' ' && c != '"' && c != '\\')
                continue;
            m_json.append(utf8.constData() + copied, i - copied);
            m_json += escaped(c);
            copied = i + 1;
        }
        m_json.append(utf8.constData() + copied, utf8.size() - copied);
        m_json += '"';
    }

    static QByteArray escaped(char c)
    {
        switch (c) {
        case '"':
            return "\\\"";
        case '\\':
            return "\\\\";
        case '\n':
            return "\\n";
        case '\t':
            return "\\t";
        default:
            return "\\u00" + QByteArray(1, c).toHex();
        }
    }

    void close(char bracket)
    {
        if (m_json.endsWith(','))
            m_json.chop(1);
        m_json += bracket;
    }

    QByteArray m_json;
};

template <Record T>
QByteArray toJson(const T &record)
{
    JsonWriter writer;
    writer.write(record);
    return writer.take();
}
