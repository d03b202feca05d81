#pragma once

#include <string_view>
#include <vector>

#include "engine/base/text/Describe.h"
#include "engine/scene/Object.h"

namespace engine {

// One or more numbers of an object or of its components, named by text: "Scale", "Rotation.Z", "Position",
// "Active", "CanvasGroup.Alpha", "Image.Tint.A", "Rect.Position.Y". Position, rotation and scale of an object are
// relative to its parent.
class PropertyPath {
public:
    // Chooses the property that Set changes and Get reads. Returns false and logs an error when the object has no
    // property of that name.
    bool Bind(Object& object, std::string_view name);
    // Gives this value to all numbers of the property.
    void Set(float value) const;
    // The property's first number.
    float Get() const;

private:
    enum class Kind { Position, Rotation, Scale, Active, Field };
    bool BindField(Object& object, std::string_view path);
    // Adds the value at `offset` to `_numbers`. If the value is a record, such as a colour, all numbers in it are
    // added. When `rest` names a field of the record, as "X" does, only the numbers of that field are added.
    void AddNumbers(const ValueInfo& type, std::ptrdiff_t offset, std::string_view rest);

    Ref<Object> _object;
    Ref<Component> _component;
    Kind _kind = Kind::Field;
    int _axis = -1;  // 0 to 2 for X, Y or Z; all three when negative
    struct Number {
        std::ptrdiff_t Offset;
        const ValueInfo* Type;
    };
    void* _data = nullptr;  // where the component's described fields start
    std::vector<Number> _numbers;
};

}  // namespace engine
