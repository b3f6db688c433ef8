#pragma once

#include <boost/describe.hpp>
#include <boost/mp11.hpp>

#include <algorithm>
#include <string_view>
#include <utility>

/// A struct whose fields are listed by BOOST_DESCRIBE_STRUCT.
///
/// In JSON each field has its own name. Only an optional may be missing, unless the struct lists what must be there:
/// `static constexpr std::array required{"id", "text"};`. Then all its other fields are left out while they are empty.
/// A struct may also say under which name a field is stored: `static constexpr std::string_view storedName(field)`.
template <class T>
concept Record = boost::describe::has_describe_members<T>::value;

template <Record T>
using FieldsOf = boost::describe::describe_members<T, boost::describe::mod_public>;

// A list that lacks a field does not fit the struct, or leaves room for one more value.
template <class T, template <class...> class List, class... Fields>
consteval bool listsEveryField(List<Fields...>)
{
    return requires { T{std::declval<T>().*Fields::pointer...}; } &&
           !requires { T{std::declval<T>().*Fields::pointer..., {}}; };
}

/// Calls `visit(field)` for each field: `field.name` is its name, `record.*field.pointer` its value.
template <Record T>
void forEachField(auto visit)
{
    static_assert(listsEveryField<T>(FieldsOf<T>()), "BOOST_DESCRIBE_STRUCT must list every field, in order.");
    boost::mp11::mp_for_each<FieldsOf<T>>(visit);
}

/// The text that stands for an enumerator: its name, unless the enum has a `textOf` of its own.
template <class Enum>
    requires boost::describe::has_describe_enumerators<Enum>::value
const char *textOf(Enum value)
{
    return boost::describe::enum_to_string(value, "");
}

template <Record T, class Field>
consteval bool isRequired()
{
    if constexpr (requires { T::required; })
        return std::ranges::count(T::required, std::string_view(Field::name)) > 0;
    else
        return !requires(T record) { (record.*Field::pointer).has_value(); };
}

template <Record T, class Field>
consteval std::string_view storedName()
{
    if constexpr (requires { T::storedName(std::string_view()); })
        return T::storedName(Field::name);
    else
        return Field::name;
}
