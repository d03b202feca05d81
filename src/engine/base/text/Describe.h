#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/text/Json.h"

// One description for each type. A type lists its fields once:
//
//     struct RaceReward {
//         std::string Id;
//         int Amount = 0;
//         static void Describe(auto& type) {
//             type.Field("Id", "I", &RaceReward::Id);
//             type.Field("Amount", "A", &RaceReward::Amount);
//         }
//     };
//
// and that list serves files, the wire (short keys), templates, debug panels and equality. A derived type
// starts with `Base::Describe(type);`.
//
// Enums are written as numbers, unless a function beside the enum gives names to its values:
// `inline std::span<const std::string_view> NamesOf(Rarity)`. Then files have the names, and only the wire has numbers.
namespace engine {

struct ValueInfo;

struct FieldInfo {
    const char* Name;
    const char* Key;  // on the wire; the same as Name when the type gives no short one
    std::ptrdiff_t Offset;
    const ValueInfo* Value;
};

struct TypeInfo {
    std::vector<FieldInfo> Fields;
    const FieldInfo* Find(std::string_view nameOrKey) const;
    // Stands outside TypeBuilder::Field, which is compiled anew for each type of field. So the program has this code
    // only once.
    void Add(const FieldInfo& field);
};

enum class ValueKind { Bool, Int, Float, String, Enum, Record, List, Map, Optional, Json, Reference };

// How to reach a value whose type is known only at run time.
struct ValueInfo {
    ValueKind Kind;
    std::size_t Size = 0;
    bool Signed = true;
    const ValueInfo* Element = nullptr;                    // of List, Map and Optional
    const TypeInfo& (*Record)() = nullptr;                 // of Record
    std::span<const std::string_view> Names = {};          // of Enum, when it has names
    std::size_t (*Count)(const void*) = nullptr;           // List, Map, Optional (0 or 1)
    void (*Resize)(void*, std::size_t) = nullptr;          // List, Optional (0 or 1), Map (only 0: empties it)
    void* (*At)(void*, std::size_t) = nullptr;             // List, Optional
    void* (*Insert)(void*, const std::string&) = nullptr;  // Map
    void (*Each)(const void*, void (*)(void* context, const std::string&, const void*),
                 void* context) = nullptr;  // Map
    // The last three functions are for a Reference. A template in content/ gives a Reference as a path, and the loader
    // finds the entity at this path (see Template.h).
    bool (*Assign)(void*, class Entity*) = nullptr;  // sets the reference; false when the entity has the wrong type
    void (*Miss)(void*, const std::string& reason) = nullptr;  // notes why no entity was found, for a later message
    Entity* (*Target)(const void*) = nullptr;                  // the entity; null when there is none
};

template <class T>
const TypeInfo& TypeOf();
template <class T>
const ValueInfo& ValueOf();

template <class T>
class TypeBuilder {
public:
    explicit TypeBuilder(TypeInfo& info) : _info(info) {}

    template <class Owner, class M>
    void Field(const char* name, const char* key, M Owner::* member) {
        M T::* own = member;                                     // a base's member may lie at another place in T
        const auto offset = std::bit_cast<std::ptrdiff_t>(own);  // a pointer to a member is stored as its offset
        _info.Add({name, key, offset, &ValueOf<M>()});
    }
    template <class Owner, class M>
    void Field(const char* name, M Owner::* member) {
        Field(name, name, member);
    }

private:
    TypeInfo& _info;
};

template <class T>
const TypeInfo& TypeOf() {
    static const TypeInfo info = [] {
        TypeInfo made;
        TypeBuilder<T> builder(made);
        T::Describe(builder);
        return made;
    }();
    return info;
}

// Engine value types that are written as short lists of numbers: [x, y, z].
template <>
const TypeInfo& TypeOf<Vector2>();
template <>
const TypeInfo& TypeOf<Vector3>();
template <>
const TypeInfo& TypeOf<Vector4>();
template <>
const TypeInfo& TypeOf<Quaternion>();
template <>
const TypeInfo& TypeOf<Color>();

// Two ways to write a value: one for people and for the disk, one for the network. Both leave out empty optionals.
// Reading takes either.
enum class JsonStyle {
    Content,  // full names, enums by name: files that people edit, and stored files
    Wire,     // short keys, enums as numbers
};

// Problems found while reading: each names its place, as in "Cars[3].Mass: expected a number".
using Problems = std::vector<std::string>;

Json WriteValue(const ValueInfo& type, const void* value, JsonStyle style);
void ReadValue(const ValueInfo& type, void* value, const Json& json, const std::string& place, Problems* problems);
bool SameValue(const ValueInfo& type, const void* a, const void* b);

template <class T>
Json ToJson(const T& value, JsonStyle style = JsonStyle::Content) {
    return WriteValue(ValueOf<T>(), &value, style);
}
// Members that the text lacks keep their value; unknown members are ignored; names and short keys both count.
template <class T>
void FromJson(const Json& json, T& value, Problems* problems = nullptr) {
    ReadValue(ValueOf<T>(), &value, json, "", problems);
}
template <class T>
T FromJson(const Json& json, Problems* problems = nullptr) {
    T value{};
    FromJson(json, value, problems);
    return value;
}
// Equality by the description, for types that have no operator of their own.
template <class T>
bool Same(const T& a, const T& b) {
    return SameValue(ValueOf<T>(), &a, &b);
}

}  // namespace engine

#include "engine/base/text/DescribeValues.h"  // ValueOf for each type
