/*
 * Resolves a text name once, in Bind, so that Set and Get work without any text. The name leads
 * either to a place or the active flag of the object itself, kept as a kind and an axis, or to
 * numbers inside a component, kept as a data pointer and byte offsets. Until Bind has succeeded,
 * Get gives 0 and Set changes nothing.
 */
#include "engine/scene/PropertyPath.h"

#include <algorithm>
#include <cstring>

#include "engine/base/Log.h"
#include "engine/scene/Template.h"

namespace engine {

// Takes the name before the first dot off the path.
static std::string_view TakeName(std::string_view& path) {
    // Without a dot, find gives npos, and the limit to the path's size makes the whole path the
    // name and leaves the rest empty. "Tint.A" has its dot at 4: the name is "Tint", five
    // characters go, and "A" is left.
    const std::size_t end = std::min(path.find('.'), path.size());
    const std::string_view name = path.substr(0, end);
    path.remove_prefix(std::min(end + 1, path.size()));
    return name;
}

// A path may write a field's name with a capital: "Tint.A" is the field "a" of a colour.
static bool IsSameInAnyCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) {
        return std::tolower(static_cast<unsigned char>(x)) == std::tolower(static_cast<unsigned char>(y));
    });
}

// Starts from a cleared state, because AddNumbers only appends: numbers of an earlier binding
// would otherwise be written as well.
bool PropertyPath::Bind(Object& object, std::string_view name) {
    *this = {};
    _object = &object;
    std::string_view rest = name;
    const std::string_view first = TakeName(rest);
    static constexpr std::string_view places[] = {"Position", "Rotation", "Scale", "Active"};  // in the order of Kind
    const auto place = std::find(std::begin(places), std::end(places), first);
    if (place != std::end(places)) {
        _kind = static_cast<Kind>(place - std::begin(places));
        _axis = rest == "X" ? 0 : rest == "Y" ? 1 : rest == "Z" ? 2 : -1;  // -1: all three
        return true;
    }
    // Gets the whole name, not `rest`, since BindField takes the component type off the front
    // itself.
    if (BindField(object, name)) return true;
    LogError(object.Name + ": nothing to animate is called \"" + std::string(name) + "\"");
    return false;
}

bool PropertyPath::BindField(Object& object, std::string_view path) {
    const ComponentType* type = FindComponentType(TakeName(path));
    const FieldInfo* field = type ? type->Fields().Find(TakeName(path)) : nullptr;
    if (!field) return false;
    // The first component that matches the type decides: if the path yields no numbers there,
    // later ones aren't tried.
    for (Component* component : object.Components()) {
        if (!type->Is(*component)) continue;
        _component = component;
        _data = type->Data(*component);
        AddNumbers(*field->Value, field->Offset, path);
        return !_numbers.empty();
    }
    return false;
}

// Walks down nested records, summing offsets: a field at 4 in a record at 16 is found at 20. Once
// the path has run out, each deeper record counts as a whole.
void PropertyPath::AddNumbers(const ValueInfo& type, std::ptrdiff_t offset, std::string_view rest) {
    if (type.Kind != ValueKind::Record) {
        const bool isNumber =
            type.Kind == ValueKind::Float || type.Kind == ValueKind::Int || type.Kind == ValueKind::Bool;
        // A path that goes on past a plain number, as in "CanvasGroup.Alpha.X", adds nothing, so
        // that Bind fails.
        if (isNumber && rest.empty()) _numbers.push_back({offset, &type});
        return;
    }
    const std::string_view name = TakeName(rest);
    const bool meansWholeRecord = name.empty();  // "Tint" means all numbers of the colour, "Tint.A" only one
    for (const FieldInfo& field : type.Record().Fields)
        if (meansWholeRecord || IsSameInAnyCase(field.Name, name))
            AddNumbers(*field.Value, offset + field.Offset, rest);
}

void PropertyPath::Set(float value) const {
    if (!_object) return;
    // Keeps the axes that weren't chosen: with "Scale.Y", setting 2 turns (1, 1, 1) into (1, 2,
    // 1).
    const auto change = [&](Vector3 now) {
        const bool changesAll = _axis < 0;
        if (changesAll || _axis == 0) now.X = value;
        if (changesAll || _axis == 1) now.Y = value;
        if (changesAll || _axis == 2) now.Z = value;
        return now;
    };
    switch (_kind) {
        case Kind::Position:
            return _object->SetLocalPosition(change(_object->LocalPosition()));
        case Kind::Rotation:
            return _object->SetLocalRotation(Quaternion::Euler(change(_object->LocalRotation().EulerAngles())));
        case Kind::Scale:
            return _object->SetLocalScale(change(_object->LocalScale()));
        case Kind::Active:
            return _object->SetActive(value > 0.5f);
        case Kind::Field:
            break;
    }
    // `_data` is a raw pointer into the component, so the Ref must be checked before it is used.
    if (!_component) return;
    for (const Number& number : _numbers) {
        void* at = static_cast<char*>(_data) + number.Offset;
        if (number.Type->Kind == ValueKind::Bool) {
            *static_cast<bool*>(at) = value > 0.5f;
        } else if (number.Type->Kind == ValueKind::Int) {
            // Rounds halves away from zero, so 2.5 becomes 3. The copy takes only as many bytes as
            // the field has, which relies on the low bytes coming first in memory.
            const std::int64_t whole = std::llround(value);
            std::memcpy(at, &whole, number.Type->Size);
        } else if (number.Type->Size == sizeof(float)) {
            *static_cast<float*>(at) = value;
        } else {
            *static_cast<double*>(at) = static_cast<double>(value);
        }
    }
}

float PropertyPath::Get() const {
    if (!_object) return 0;
    // When all three axes are chosen, X stands for them.
    const auto onChosenAxis = [this](Vector3 now) { return _axis == 1 ? now.Y : _axis == 2 ? now.Z : now.X; };
    switch (_kind) {
        case Kind::Position:
            return onChosenAxis(_object->LocalPosition());
        case Kind::Rotation:
            return onChosenAxis(_object->LocalRotation().EulerAngles());
        case Kind::Scale:
            return onChosenAxis(_object->LocalScale());
        case Kind::Active:
            // Reads the object's own flag, so an inactive parent doesn't make this 0.
            return _object->ActiveSelf() ? 1.0f : 0.0f;
        case Kind::Field:
            break;
    }
    if (!_component || _numbers.empty()) return 0;
    const Number& number = _numbers.front();
    const void* at = static_cast<const char*>(_data) + number.Offset;
    const Json value = WriteValue(*number.Type, at, JsonStyle::Wire);  // a number or a bool, whatever its C++ type
    return value.IsBool() ? static_cast<float>(value.AsBool()) : static_cast<float>(value.AsNumber());
}

}  // namespace engine
