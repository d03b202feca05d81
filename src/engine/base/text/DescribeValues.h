/*
 * Turns a C++ type into a set of facts and functions through which code that holds only a void*
 * can read and change a value. ValueOf builds this description once per type and returns the same
 * object from then on, while MakeValue fills it by testing the type at compile time. Lists, maps
 * and optionals point to the description of their element, which ValueOf builds on the way. A
 * record stores a function to ask later instead.
 */
#pragma once

// The second half of Describe.h: how each C++ type becomes a ValueInfo. Only Describe.h includes this file.

#include "engine/base/Ref.h"

namespace engine::detail {

template <class T>
struct IsVector : std::false_type {};
template <class E>
struct IsVector<std::vector<E>> : std::true_type {};
template <class T>
struct IsArray : std::false_type {};
template <class E, std::size_t N>
struct IsArray<std::array<E, N>> : std::true_type {};
template <class T>
struct IsMap : std::false_type {};
// Only a std::string key with the default order matches, as Insert and Each hand over keys as
// std::string. Other maps end up as Record.
template <class E>
struct IsMap<std::map<std::string, E>> : std::true_type {};
template <class T>
struct IsNullable : std::false_type {};
template <class E>
struct IsNullable<std::optional<E>> : std::true_type {};
template <class E>
struct IsNullable<std::shared_ptr<E>> : std::true_type {};
template <class T>
struct IsRef : std::false_type {};
template <class E>
struct IsRef<Ref<E>> : std::true_type {};

// The names that an enum's NamesOf function gives its values. Empty for an enum without that function: its values are
// written as numbers only.
template <class E>
std::span<const std::string_view> EnumNames() {
    if constexpr (requires { NamesOf(E{}); })
        return NamesOf(E{});
    else
        return {};
}

template <class T>
ValueInfo MakeValue() {
    ValueInfo v{ValueKind::Record, sizeof(T)};  // stays a Record when T is none of the types below
    // bool counts as integral too, so it must be tested before the integers.
    if constexpr (std::is_same_v<T, bool>) {
        v.Kind = ValueKind::Bool;
    } else if constexpr (std::is_enum_v<T>) {
        v.Kind = ValueKind::Enum;
        // std::is_signed_v is false for an enum itself, so the underlying type is asked.
        v.Signed = std::is_signed_v<std::underlying_type_t<T>>;
        v.Names = EnumNames<T>();
    } else if constexpr (std::is_integral_v<T>) {
        v.Kind = ValueKind::Int;
        v.Signed = std::is_signed_v<T>;
    } else if constexpr (std::is_floating_point_v<T>) {
        v.Kind = ValueKind::Float;
    } else if constexpr (std::is_same_v<T, std::string>) {
        v.Kind = ValueKind::String;
    } else if constexpr (std::is_same_v<T, Json>) {
        v.Kind = ValueKind::Json;
    } else if constexpr (IsVector<T>::value || IsArray<T>::value) {
        // At needs the address of an element, and std::vector<bool> may pack its flags into bits
        // that have none.
        static_assert(!std::is_same_v<T, std::vector<bool>>, "use std::vector<uint8_t> for lists of flags");
        v.Kind = ValueKind::List;
        v.Element = &ValueOf<typename T::value_type>();
        v.Count = [](const void* p) { return static_cast<const T*>(p)->size(); };
        v.Resize = [](void* p, std::size_t n) {
            if constexpr (IsVector<T>::value) static_cast<T*>(p)->resize(n);  // an array keeps its length
        };
        // The index isn't checked. Resizing a vector can move its elements, so a pointer from here
        // lasts only until then.
        v.At = [](void* p, std::size_t i) -> void* { return &(*static_cast<T*>(p))[i]; };
    } else if constexpr (IsMap<T>::value) {
        v.Kind = ValueKind::Map;
        v.Element = &ValueOf<typename T::mapped_type>();
        v.Count = [](const void* p) { return static_cast<const T*>(p)->size(); };
        // The size is always 0 here: a map is only ever emptied by Resize, and filled by Insert.
        v.Resize = [](void* p, std::size_t) { static_cast<T*>(p)->clear(); };
        // A key that is already there gives its present value. Later inserts don't move the values
        // of a std::map.
        v.Insert = [](void* p, const std::string& key) -> void* { return &(*static_cast<T*>(p))[key]; };
        v.Each = [](const void* p, void (*visit)(void*, const std::string&, const void*), void* context) {
            for (const auto& [key, value] : *static_cast<const T*>(p)) visit(context, key, &value);
        };
    } else if constexpr (IsNullable<T>::value) {
        using E = std::remove_reference_t<decltype(*std::declval<T&>())>;
        v.Kind = ValueKind::Optional;
        v.Element = &ValueOf<E>();
        v.Count = [](const void* p) -> std::size_t {
            const T& target = *static_cast<const T*>(p);
            return target ? 1 : 0;
        };
        // Every size above 0 means filled: a target that is already there is kept, not made anew.
        v.Resize = [](void* p, std::size_t n) {
            T& target = *static_cast<T*>(p);
            if (n == 0)
                target.reset();
            else if (!target) {
                if constexpr (requires { target.emplace(); })
                    target.emplace();
                else
                    target = std::make_shared<E>();
            }
        };
        // Dereferences without a test, so Count must be 1 before this is called. The index is
        // ignored.
        v.At = [](void* p, std::size_t) -> void* {
            T& target = *static_cast<T*>(p);
            return &*target;
        };
    } else if constexpr (IsRef<T>::value) {
        v.Kind = ValueKind::Reference;
        v.Assign = [](void* p, Entity* entity) { return static_cast<T*>(p)->AssignFrom(entity); };
        v.Miss = [](void* p, const std::string& reason) { static_cast<T*>(p)->SetMissing(reason); };
        v.Target = [](const void* p) -> Entity* { return static_cast<const T*>(p)->Get(); };
    } else {
        // Only the address is stored. Calling it here could lead a record that holds a list of
        // itself back into ValueOf while its static is still being built.
        v.Record = &TypeOf<T>;
    }
    return v;
}

}  // namespace engine::detail

namespace engine {

template <class T>
const ValueInfo& ValueOf() {
    static const ValueInfo info = detail::MakeValue<T>();
    return info;
}

}  // namespace engine
