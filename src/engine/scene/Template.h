#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>

#include "engine/base/text/Describe.h"
#include "engine/scene/Object.h"

// Templates are trees of objects and components in content/, made by name:
//
//     {
//         "name": "PopupNotification", "include": "popups/frame", "active": false,
//         "components": {
//             "PopupNotification": { "inspPopUpTitle": "Frame/Title", "inspButton": "Frame/Accept" }
//         },
//         "children": [ { "name": "Frame", ... } ],
//         "override": { "Frame/Title": { "components": { "Text": { "Value": "..." } } } }
//     }
//
// `include` starts from another template. A child that has the name of an included one changes it, any other child is
// added. `override` changes included objects by their path, at any depth. `position`, `rotation` and `scale` place an
// object, `layer` and `tag` mark it.
//
// A Ref field names an object. The first signs tell where that object is looked for:
//
//     "Title", "../Mask", "."    a path from the component's own object
//     "/Title"                   a path from the root of the template file that the component's object comes from
//     "#Title"                   the first object of that name below the root of that file, at any depth
//     "//Title"                  a path from the root of the outermost template, which includes all the others
namespace engine {

// "popups/notification" is content/popups/notification.json. Null, after one clear message, when it can't be made.
Object* Instantiate(std::string_view templateName, Object* parent = nullptr);
// A copy of a living object: its tree, components and described fields; references inside the tree lead to the copies.
Object* Clone(const Object& original, Object* parent = nullptr);
bool TemplateExists(std::string_view templateName);
// Makes the tree that a JSON value describes; messages about it begin with `fileName`.
Object* Build(const Json& json, Object* parent, const std::string& fileName);

struct ComponentType {
    const char* Name;
    const TypeInfo& (*Fields)();
    Component& (*AddTo)(Object&);
    void* (*Data)(Component&);  // the component as its own type: FieldInfo::Offset counts from there
    bool (*Is)(const Component&);
};
void Register(const ComponentType& type);
const ComponentType* FindComponentType(std::string_view name);

template <class T>
struct RegisterComponent {
    explicit RegisterComponent(const char* name) {
        Register({name, &TypeOf<T>, [](Object& object) -> Component& { return object.Add<T>(); },
                  [](Component& component) -> void* { return static_cast<T*>(&component); },
                  [](const Component& component) { return typeid(component) == typeid(T); }});
    }
};

}  // namespace engine
