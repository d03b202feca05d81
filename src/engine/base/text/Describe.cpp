/*
 * Writes described values as JSON and reads them back, guided at run time by tables of fields
 * instead of code for each type. WriteValue and ReadValue choose by ValueInfo::Kind, reach the
 * value through offsets or the functions in its ValueInfo, and call themselves again for the parts
 * of records, lists, maps and optionals. Vectors, rotations and colours go a way of their own, as
 * short lists of numbers. Reading doesn't stop at a value that doesn't fit: Report notes the
 * problem with its place, and the next value is read. The tables are made once, at first use, and
 * IsTuple relies on their addresses.
 */
#include "engine/base/text/Describe.h"

#include <cstring>

#include "engine/base/Palette.h"
#include "engine/base/text/Nearest.h"

namespace engine {

// Takes both the full name and the short key, so ReadRecord needn't know in which style its input
// was written. Null when no field matches.
const FieldInfo* TypeInfo::Find(std::string_view nameOrKey) const {
    for (const FieldInfo& field : Fields)
        if (nameOrKey == field.Name || nameOrKey == field.Key) return &field;
    return nullptr;
}

void TypeInfo::Add(const FieldInfo& field) { Fields.push_back(field); }

namespace {

// `T` isn't used inside: it gives each type an `info` of its own.
template <class T>
const TypeInfo& FloatTuple(std::initializer_list<const char*> names) {
    // The floats must lie in the type in the order of `names`, from its start and without gaps:
    // "z" of a Vector3 gets offset 8. The static must stay one object for each type, since IsTuple
    // compares addresses. Vector4 and Quaternion have the same names and still need separate
    // tables.
    static const TypeInfo info = [&] {
        TypeInfo made;
        std::ptrdiff_t offset = 0;
        for (const char* name : names) {
            made.Fields.push_back({name, name, offset, &ValueOf<float>()});
            offset += sizeof(float);
        }
        return made;
    }();
    return info;
}

// Compares addresses, not contents. So a record that happens to consist of four floats is still
// written as an object.
bool IsTuple(const TypeInfo& type) {
    return &type == &TypeOf<Vector2>() || &type == &TypeOf<Vector3>() || &type == &TypeOf<Vector4>() ||
           &type == &TypeOf<Quaternion>() || &type == &TypeOf<Color>();
}

// Reads a whole number or an enum of `type.Size` bytes. The bytes go to the start of `whole`,
// which are its low ones on a little-endian machine. StoreInt relies on the same order.
std::int64_t LoadInt(const ValueInfo& type, const void* value) {
    std::int64_t whole = 0;
    std::memcpy(&whole, value, type.Size);
    // `whole` has more bytes than the value, and memcpy has left them 0. For a negative value all their bits must be 1.
    // Shifting to the left and back again copies the sign there.
    if (type.Signed && type.Size < 8) {
        // A signed byte of -2 is 0xFE, so `whole` is 254 here. The shift is 64 - 8 = 56: to the
        // left it brings the sign to the top bit, and to the right it fills the upper bytes with
        // ones, which gives -2.
        const int shift = static_cast<int>(64 - type.Size * 8);
        whole = static_cast<std::int64_t>(static_cast<std::uint64_t>(whole) << shift) >> shift;
    }
    return whole;
}

// The reverse of LoadInt. Returns false and leaves `value` as it is when the number doesn't fit.
bool StoreInt(const ValueInfo& type, void* value, std::int64_t whole) {
    if (type.Size < 8) {
        // One byte gives a range of 128 when signed, so -128 to 127 fit, and 256 when unsigned, so
        // 0 to 255 fit. With 8 bytes the shift would be too far for an int64, so such types skip
        // this check.
        const std::int64_t range = std::int64_t{1} << (type.Size * 8 - (type.Signed ? 1 : 0));
        if (whole >= range || whole < (type.Signed ? -range : 0)) return false;
    }
    std::memcpy(value, &whole, type.Size);
    return true;
}

// Offsets count bytes, hence the cast to char. `record` must point to an object of the very type
// that the field's table describes, since nothing here can check it.
const void* FieldOf(const void* record, const FieldInfo& field) {
    return static_cast<const char*>(record) + field.Offset;
}
void* FieldOf(void* record, const FieldInfo& field) { return static_cast<char*>(record) + field.Offset; }

// ValueKind::Float stands for float and double alike, and only the size tells them apart.
double LoadFloat(const ValueInfo& type, const void* value) {
    return type.Size == sizeof(float) ? static_cast<double>(*static_cast<const float*>(value))
                                      : *static_cast<const double*>(value);
}

// Writes a tuple as a list and other records as an object, with its members in the order of the
// fields.
Json WriteRecord(const TypeInfo& type, const void* value, JsonStyle style) {
    if (IsTuple(type)) {
        Json list = Json::Array();
        for (const FieldInfo& field : type.Fields)
            list.Add(static_cast<double>(*static_cast<const float*>(FieldOf(value, field))));
        return list;
    }
    Json::Members members;
    for (const FieldInfo& field : type.Fields) {
        // A reference gets no member at all, not even a null.
        if (field.Value->Kind == ValueKind::Reference) continue;
        Json written = WriteValue(*field.Value, FieldOf(value, field), style);
        // Only an empty optional is left out. A field of kind Json that holds null is written, as
        // null is its value.
        if (written.IsNull() && field.Value->Kind == ValueKind::Optional) continue;
        members.emplace_back(style == JsonStyle::Wire ? field.Key : field.Name, std::move(written));
    }
    return Json::Object(std::move(members));
}

// True for a number that is too large for any kind of whole number.
bool IsBeyondInt64(const Json& number) { return !number.IsInt() && std::abs(number.AsNumber()) > 9e18; }

constexpr std::size_t MostProblems = 100;  // nobody reads more of them, and a text from outside may have any number

void Report(Problems* problems, const std::string& place, const Json& json, std::string_view reason) {
    if (!problems || problems->size() >= MostProblems) return;
    std::string text = json.Line ? "line " + std::to_string(json.Line) + ": " : "";
    if (!place.empty()) text += place + ": ";
    problems->push_back(text + std::string(reason));
}

// Reads a colour's name, a rotation's three angles, a list, or an object with the names of the
// numbers. A value that doesn't fit as a whole is reported and leaves `value` as it was.
void ReadTuple(const TypeInfo& type, void* value, const Json& json, const std::string& place, Problems* problems) {
    if (&type == &TypeOf<Color>() && json.IsString()) {
        if (problems && !Palette::Find(json.AsString()))
            return Report(problems, place, json, "no colour is called \"" + json.AsString() + "\"");
        // Without `problems`, an unknown name gets here, too: then Palette::Get logs it, and gives white.
        *static_cast<Color*>(value) = Palette::Get(json.AsString());
        return;
    }
    // Three numbers for a rotation are angles in degrees, as people write them.
    if (&type == &TypeOf<Quaternion>() && json.Size() == 3) {
        *static_cast<Quaternion*>(value) =
            Quaternion::Euler(static_cast<float>(json[0].AsNumber()), static_cast<float>(json[1].AsNumber()),
                              static_cast<float>(json[2].AsNumber()));
        return;
    }
    // A list for a colour may lack the last number, the opacity.
    const bool isColorWithoutOpacity = &type == &TypeOf<Color>() && json.Size() == 3;
    // A list must have the exact length: [1, 2] for a Vector3 is refused and sets neither number.
    // An object may lack members.
    const bool fits = json.IsObject() || json.Size() == type.Fields.size() || isColorWithoutOpacity;
    if (!fits) {
        Report(problems, place, json, "expected a list of " + std::to_string(type.Fields.size()) + " numbers");
        return;
    }
    for (std::size_t i = 0; i < type.Fields.size(); ++i) {
        const FieldInfo& field = type.Fields[i];
        // For a colour given as [1, 0, 0], item 3 is null, so the opacity keeps the value that it
        // had before.
        const Json& item = json.IsObject() ? json[field.Name] : json[i];
        if (item.IsNull()) continue;  // a number that isn't given stays as it is in `value`
        ReadValue(*field.Value, FieldOf(value, field), item, place + "[" + std::to_string(i) + "]", problems);
    }
}

// Fields that the input doesn't mention keep their values, so a caller can fill `value` with
// defaults first. In the list form, a short list leaves the last fields alone, and surplus items
// are ignored. A Reference still takes up a position there, though ReadValue doesn't set it.
void ReadRecord(const TypeInfo& type, void* value, const Json& json, const std::string& place, Problems* problems) {
    if (IsTuple(type)) return ReadTuple(type, value, json, place, problems);
    if (json.IsArray()) {
        // A list gives the values without the names of their fields, in the order of the fields. For example, [0.5, 2]
        // stands for {"Time": 0.5, "Value": 2}.
        for (std::size_t i = 0; i < std::min(json.Size(), type.Fields.size()); ++i)
            ReadValue(*type.Fields[i].Value, FieldOf(value, type.Fields[i]), json[i],
                      place + "[" + std::to_string(i) + "]", problems);
        return;
    }
    if (!json.IsObject()) return Report(problems, place, json, "expected an object");
    // Unknown names are ignored. References are left to the loader of templates, which finds what their paths name.
    for (const auto& [name, member] : json.Fields()) {
        // `name` may be the full name or the short key. Problems show it as the input spells it.
        const FieldInfo* field = type.Find(name);
        if (field && field->Value->Kind != ValueKind::Reference)
            ReadValue(*field->Value, FieldOf(value, *field), member, place.empty() ? name : place + "." + name,
                      problems);
    }
}

// A name's position in `Names` is the enum's value, so the names must follow the values from 0
// without gaps: with "Common" and "Rare", "Rare" is stored as 1.
void ReadEnum(const ValueInfo& type, void* value, const Json& json, const std::string& place, Problems* problems) {
    if (json.IsString()) {
        for (std::size_t i = 0; i < type.Names.size(); ++i) {
            if (type.Names[i] == json.AsString()) {
                StoreInt(type, value, static_cast<std::int64_t>(i));
                return;
            }
        }
        return Report(problems, place, json,
                      "unknown name \"" + json.AsString() + "\"" + NearestHint(json.AsString(), type.Names));
    }
    // A number needs only to fit the enum's size and isn't compared with `Names`. The wire style
    // writes enums this way.
    if (!json.IsNumber() || !StoreInt(type, value, json.AsInt())) Report(problems, place, json, "expected a name");
}

}  // namespace

// These types use FloatTuple in place of the general TypeOf, which would call T::Describe. The
// order of the names is also the order of the numbers in the written list.
template <>
const TypeInfo& TypeOf<Vector2>() {
    return FloatTuple<Vector2>({"x", "y"});
}
template <>
const TypeInfo& TypeOf<Vector3>() {
    return FloatTuple<Vector3>({"x", "y", "z"});
}
template <>
const TypeInfo& TypeOf<Vector4>() {
    return FloatTuple<Vector4>({"x", "y", "z", "w"});
}
template <>
const TypeInfo& TypeOf<Quaternion>() {
    return FloatTuple<Quaternion>({"x", "y", "z", "w"});
}
// The opacity stands last, which is what lets a list of three numbers leave it out.
template <>
const TypeInfo& TypeOf<Color>() {
    return FloatTuple<Color>({"r", "g", "b", "a"});
}

// `value` must point to an object of the type that `type` describes: the casts below rely on it.
Json WriteValue(const ValueInfo& type, const void* value, JsonStyle style) {
    switch (type.Kind) {
        case ValueKind::Bool:
            return Json(*static_cast<const bool*>(value));
        case ValueKind::Int:
            return Json(LoadInt(type, value));
        case ValueKind::Float:
            return Json(LoadFloat(type, value));
        case ValueKind::String:
            return Json(*static_cast<const std::string*>(value));
        case ValueKind::Enum: {
            const std::int64_t whole = LoadInt(type, value);
            // A value without a name is written as a number even in files, so it isn't lost.
            // ReadEnum takes it back.
            if (style == JsonStyle::Content && whole >= 0 && static_cast<std::size_t>(whole) < type.Names.size())
                return Json(type.Names[static_cast<std::size_t>(whole)]);
            return Json(whole);
        }
        case ValueKind::Record:
            return WriteRecord(type.Record(), value, style);
        case ValueKind::List: {
            Json list = Json::Array();
            for (std::size_t i = 0; i < type.Count(value); ++i)
                list.Add(WriteValue(*type.Element, type.At(const_cast<void*>(value), i), style));
            return list;
        }
        // Each takes a plain function pointer, and a lambda that captures something can't become
        // one. So what the lambda needs travels through the void pointer in Context.
        case ValueKind::Map: {
            struct Context {
                Json Out;
                const ValueInfo* Element;
                JsonStyle Style;
            } context{Json::Object(), type.Element, style};
            type.Each(
                value,
                [](void* opaque, const std::string& key, const void* element) {
                    Context& into = *static_cast<Context*>(opaque);
                    into.Out.Fields().emplace_back(key, WriteValue(*into.Element, element, into.Style));
                },
                &context);
            // A member of a local variable isn't moved by itself on return. Without std::move the
            // whole object would be copied.
            return std::move(context.Out);
        }
        // An empty optional gives null, by which WriteRecord knows that it should leave the member
        // out.
        case ValueKind::Optional:
            return type.Count(value) ? WriteValue(*type.Element, type.At(const_cast<void*>(value), 0), style) : Json();
        case ValueKind::Json:
            return *static_cast<const Json*>(value);
        case ValueKind::Reference:
            return {};
    }
    return {};
}

// A single value of the wrong kind is reported and keeps what it had. A list or map is checked for
// its kind before it is emptied, so a wrong kind leaves the old items in place. After that, a bad
// item is reported alone and the others are still read. `place` grows on the way down, as in
// "Cars[3].Mass".
void ReadValue(const ValueInfo& type, void* value, const Json& json, const std::string& place, Problems* problems) {
    switch (type.Kind) {
        case ValueKind::Bool:
            if (json.IsBool())
                *static_cast<bool*>(value) = json.AsBool();
            else if (json.IsInt())
                *static_cast<bool*>(value) = json.AsInt() != 0;
            else
                Report(problems, place, json, "expected true or false");
            return;
        // StoreInt gets an int64, so a number too large for one, such as 1e30, must be refused
        // before AsInt is called. StoreInt then refuses what is too large for the field, such as
        // 300 for an unsigned byte.
        case ValueKind::Int:
            if (!json.IsNumber())
                Report(problems, place, json, "expected a whole number");
            else if (IsBeyondInt64(json) || !StoreInt(type, value, json.AsInt()))
                Report(problems, place, json, "number out of range");
            return;
        case ValueKind::Float:
            if (!json.IsNumber())
                Report(problems, place, json, "expected a number");
            else if (type.Size == sizeof(float))
                *static_cast<float*>(value) = static_cast<float>(json.AsNumber());
            else
                *static_cast<double*>(value) = json.AsNumber();
            return;
        case ValueKind::String:
            if (json.IsString() || json.IsNull())
                *static_cast<std::string*>(value) = json.AsString();  // an empty text for null
            else
                Report(problems, place, json, "expected a text");
            return;
        case ValueKind::Enum:
            return ReadEnum(type, value, json, place, problems);
        case ValueKind::Record:
            return ReadRecord(type.Record(), value, json, place, problems);
        case ValueKind::List: {
            if (!json.IsArray() && !json.IsNull()) return Report(problems, place, json, "expected a list");
            // The list is emptied first, so that each item is a new one, without values of an old item. An array of
            // fixed size isn't changed by Resize.
            type.Resize(value, 0);
            type.Resize(value, json.Size());
            // An array of fixed size keeps its own count. With 3 places, a list of 5 loses its
            // last two items, and a list of 2 leaves the third place as it was.
            for (std::size_t i = 0; i < std::min(json.Size(), type.Count(value)); ++i)
                ReadValue(*type.Element, type.At(value, i), json[i], place + "[" + std::to_string(i) + "]", problems);
            return;
        }
        case ValueKind::Map:
            if (!json.IsObject() && !json.IsNull()) return Report(problems, place, json, "expected an object");
            type.Resize(value, 0);  // empties the map
            for (const auto& [key, member] : json.Fields())
                ReadValue(*type.Element, type.Insert(value, key), member, place + "." + key, problems);
            return;
        // Only a null empties an optional. One that the input doesn't mention keeps its value,
        // since ReadRecord visits just the members that are there. The element must exist before
        // At is asked for it, so Resize comes first.
        case ValueKind::Optional:
            type.Resize(value, json.IsNull() ? 0 : 1);
            if (!json.IsNull()) ReadValue(*type.Element, type.At(value, 0), json, place, problems);
            return;
        case ValueKind::Json:
            *static_cast<Json*>(value) = json;
            return;
        case ValueKind::Reference:
            return;
    }
}

// Compares what would be written, so it needs no code for each type, but it builds two whole JSON
// values for each call. References aren't written: two records that differ only in them count as
// the same.
bool SameValue(const ValueInfo& type, const void* a, const void* b) {
    return WriteValue(type, a, JsonStyle::Wire) == WriteValue(type, b, JsonStyle::Wire);
}

}  // namespace engine
