#include "engine/scene/Template.h"

#include <map>
#include <unordered_map>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Require.h"
#include "engine/scene/LayerNames.h"
#include "engine/scene/TemplateCheck.h"
#include "engine/scene/World.h"

namespace engine {

namespace {

std::map<std::string, ComponentType, std::less<>>& Types() {
    static std::map<std::string, ComponentType, std::less<>> types;
    return types;
}

constexpr int DeepestInclude = 16;

void MergeObject(Json& into, const Json& changes);

// A field of a component replaces the field of the same name. Null in place of a component's fields removes
// the component.
void MergeComponents(Json& into, const Json& changes) {
    for (const auto& [name, fields] : changes.Fields()) {
        if (fields.IsNull()) {
            into.Remove(name);
        } else if (into.Has(name)) {
            Json merged = into[name];
            for (const auto& [field, value] : fields.Fields()) merged.Set(field, value);
            into.Set(name, std::move(merged));
        } else {
            into.Set(name, fields);
        }
    }
}

// A change to a child that already exists is merged into that child. Any other change is a new child.
void MergeChildren(Json& into, const Json& changes) {
    for (const Json& change : changes.Items()) {
        const bool hasName = !change["name"].AsString().empty();
        Json* existing = nullptr;
        for (Json& child : into.Items())
            if (hasName && child["name"] == change["name"]) existing = &child;
        if (existing)
            MergeObject(*existing, change);
        else
            into.Add(change);
    }
}

void MergeOverrides(Json& into, const Json& changes) {
    for (const auto& [path, change] : changes.Fields()) into.Set(path, change);
}

void MergeObject(Json& into, const Json& changes) {
    for (const auto& [key, value] : changes.Fields()) {
        if (key == "include") continue;  // only Expand includes files
        Json merged = into[key];
        if (key == "components")
            MergeComponents(merged, value);
        else if (key == "children")
            MergeChildren(merged, value);
        else if (key == "override")
            MergeOverrides(merged, value);
        else
            merged = value;
        into.Set(key, std::move(merged));
    }
}

// The member itself, to be changed; null when there is none.
Json* FindMember(Json& object, std::string_view name) {
    for (auto& [key, value] : object.Fields())
        if (key == name) return &value;
    return nullptr;
}

Json* FindChild(Json& object, std::string_view path) {
    Json* at = &object;
    while (!path.empty()) {
        const std::size_t end = std::min(path.find('/'), path.size());
        const std::string_view name = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        Json* children = FindMember(*at, "children");
        if (!children) return nullptr;
        Json::List& items = children->Items();
        const auto child =
            std::ranges::find_if(items, [&](const Json& item) { return item["name"].AsString() == name; });
        if (child == items.end()) return nullptr;
        at = &*child;
    }
    return at;
}

const Json& FileAsWritten(std::string_view name);

// Puts included files into the objects that name them, all the way down. Such an object then has the mark `"include":
// true`, by which Builder knows the root of a file. Messages name `file`.
Json Expand(const Json& object, const std::string& file, int depth) {
    Json whole = object;
    const std::string& include = object["include"].AsString();  // empty for the mark, too
    if (!include.empty()) {
        if (depth > DeepestInclude) {
            LogError(file + ": templates include each other in a circle");
            // The children of an included file are expanded again, see below. If this object is one of them and still
            // had its include, it would lead round the circle once more.
            whole.Remove("include");
            return whole;
        }
        whole = Expand(FileAsWritten(include), include, depth + 1);
        MergeObject(whole, object);
        whole.Set("include", true);
    }
    // Children of an included file are expanded again: `object` may have brought them new includes and overrides.
    if (whole.Has("children")) {
        Json children = Json::Array();
        for (const Json& child : whole["children"].Items()) children.Add(Expand(child, file, depth));
        whole.Set("children", std::move(children));
    }
    const Json overrides = whole["override"];
    for (const auto& [path, change] : overrides.Fields()) {
        if (Json* target = FindChild(whole, path))
            MergeObject(*target, Expand(change, file, depth));
        else
            LogError(file + ": line " + std::to_string(change.Line) + ": nothing to override at \"" + path + "\"");
    }
    whole.Remove("override");
    return whole;
}

const Json& FileAsWritten(std::string_view name) {
    static std::unordered_map<std::string, Json> files;
    const auto [entry, isNew] = files.try_emplace(std::string(name));
    if (isNew) entry->second = Files::ReadJson(Files::Content() / (std::string(name) + ".json"));
    return entry->second;
}

// The file with all that it includes.
const Json& ExpandedFile(std::string_view name) {
    static std::unordered_map<std::string, Json> expanded;
    const auto found = expanded.find(std::string(name));
    if (found != expanded.end()) return found->second;
    const Json& file = FileAsWritten(name);
    return expanded[std::string(name)] = file.IsObject() ? Expand(file, std::string(name), 0) : Json();
}

// Builds the objects first; references are looked up when all of them stand.
class Builder {
public:
    explicit Builder(std::string file) : _file(std::move(file)) {}

    // `around` is the root of the template file that the object stands in; null for the outermost object.
    Object& Make(const Json& json, Object* parent, Object* around) {
        Object& object = Object::Create(json["name"].IsString() ? json["name"].AsString() : "Object", parent);
        if (!_top) _top = &object;
        const bool isRootOfFile = !around || json.Has("include");
        Object* const root = isRootOfFile ? &object : around;
        if (json.Has("active")) object.SetActive(json["active"].AsBool(true));
        object.Tag = json["tag"].AsString();
        const Json& layer = json["layer"];
        if (!layer.IsNull())
            object.SetLayer(layer.IsString() ? LayerNamed(layer.AsString()) : static_cast<int>(layer.AsInt()));
        Place(json, object);
        for (const auto& [name, fields] : json["components"].Fields()) AddComponent(object, name, fields, root);
        for (const Json& child : json["children"].Items()) Make(child, &object, root);
        return object;
    }

    void ResolveAll() {
        for (const Pending& pending : _pending)
            for (const auto& [name, value] : pending.Fields->Fields())
                if (const FieldInfo* field = pending.Type->Find(name))
                    Resolve(*field->Value, static_cast<char*>(pending.Data) + field->Offset, value, pending, name);
    }

private:
    // A component whose references are still to be looked up.
    struct Pending {
        const TypeInfo* Type;
        void* Data;
        const Json* Fields;
        Object* Owner;
        Object* Root;
    };

    void Problem(const Json& json, const std::string& text) {
        LogError(_file + ".json: " + (json.Line ? "line " + std::to_string(json.Line) + ": " : "") + text);
    }

    void Place(const Json& json, Object& object) {
        Problems problems;
        const auto read = [&](const char* name, auto value) {
            if (json.Has(name)) ReadValue(ValueOf<decltype(value)>(), &value, json[name], name, &problems);
            return value;
        };
        object.SetLocalPosition(read("position", Vector3{}));
        object.SetLocalRotation(read("rotation", Quaternion{}));
        object.SetLocalScale(read("scale", Vector3{1, 1, 1}));
        for (const std::string& problem : problems) LogError(_file + ".json: " + problem);
    }

    void AddComponent(Object& object, const std::string& name, const Json& fields, Object* root) {
        const ComponentType* type = FindComponentType(name);
        if (!type) return Problem(fields, "unknown component \"" + name + "\"");
        Component& component = type->AddTo(object);
        if (fields.Has("enabled")) component.SetEnabled(fields["enabled"].AsBool(true));
        const TypeInfo& info = type->Fields();
        void* data = type->Data(component);
        Problems problems;
        for (const auto& [key, value] : fields.Fields()) {
            const FieldInfo* field = info.Find(key);
            if (field)
                ReadValue(*field->Value, static_cast<char*>(data) + field->Offset, value, name + "." + key, &problems);
            else if (key != "enabled")
                Problem(value, name + " has no field \"" + key + "\"");
        }
        for (const std::string& problem : problems) LogError(_file + ".json: " + problem);
        _pending.push_back({&info, data, &fields, &object, root});
    }

    // Template.h tells what the signs in front of a path mean.
    Object* Target(const std::string& path, const Pending& from) {
        if (path.starts_with("//")) return _top->Find(path.substr(2));
        if (path.starts_with("/")) return from.Root->Find(path.substr(1));
        if (path.starts_with("#")) return from.Root->FindDeep(path.substr(1));
        return from.Owner->Find(path);
    }

    void Resolve(const ValueInfo& type, void* value, const Json& json, const Pending& from, const std::string& place) {
        if (type.Kind == ValueKind::Reference) {
            if (json.IsNull() || json.AsString().empty()) return;
            Object* target = Target(json.AsString(), from);
            // The field wants the object itself or one of its components.
            if (target && type.Assign(value, target)) return;
            for (Component* component : target ? target->Components() : std::vector<Component*>())
                if (type.Assign(value, component)) return;
            const std::string where = place + ": \"" + json.AsString() + "\"";
            const std::string text =
                target ? where + " has no component of the wanted type" : where + " names nothing that stands there";
            Problem(json, text);
            // Each use of the reference will fail with this text.
            type.Miss(value, _file + ".json: " + text);
        } else if (type.Kind == ValueKind::List) {
            for (std::size_t i = 0; i < std::min(json.Size(), type.Count(value)); ++i)
                Resolve(*type.Element, type.At(value, i), json[i], from, place);
        } else if (type.Kind == ValueKind::Record && json.IsObject()) {
            for (const auto& [name, member] : json.Fields())
                if (const FieldInfo* field = type.Record().Find(name))
                    Resolve(*field->Value, static_cast<char*>(value) + field->Offset, member, from, place + "." + name);
        } else if (type.Kind == ValueKind::Optional && type.Count(value)) {
            Resolve(*type.Element, type.At(value, 0), json, from, place);
        }
    }

    std::string _file;  // named in messages
    Object* _top = nullptr;
    std::vector<Pending> _pending;
};

// Copies an object with its tree. After that, FollowReferences makes the copied fields refer to copies, not to objects
// of the original tree.
class Copier {
public:
    Object& Copy(const Object& original, Object* parent) {
        Object& copy = Object::Create(original.Name, parent);
        _copies[&original] = &copy;
        copy.Tag = original.Tag;
        copy.SetLayer(original.Layer());
        copy.SetActive(original.ActiveSelf());
        copy.SetLocalPosition(original.LocalPosition());
        copy.SetLocalRotation(original.LocalRotation());
        copy.SetLocalScale(original.LocalScale());
        for (Component* component : original.Components()) CopyComponent(*component, copy);
        for (Object* child : original.Children()) Copy(*child, &copy);
        return copy;
    }

    void FollowReferences() {
        for (const auto& [type, from, to] : _copiedFields)
            for (const FieldInfo& field : type->Fields)
                Follow(*field.Value, static_cast<char*>(from) + field.Offset, static_cast<char*>(to) + field.Offset);
    }

private:
    void CopyComponent(Component& component, Object& copy) {
        for (const auto& [name, type] : Types()) {
            if (!type.Is(component)) continue;
            Component& made = type.AddTo(copy);
            made.SetEnabled(component.Enabled());
            _copies[&component] = &made;
            const TypeInfo& info = type.Fields();
            void *from = type.Data(component), *to = type.Data(made);
            // Fields are copied by way of JSON. Either style would do; `Wire` is the shorter one.
            for (const FieldInfo& field : info.Fields) {
                const Json value = WriteValue(*field.Value, static_cast<char*>(from) + field.Offset, JsonStyle::Wire);
                ReadValue(*field.Value, static_cast<char*>(to) + field.Offset, value, name, nullptr);
            }
            _copiedFields.push_back({&info, from, to});
            return;
        }
        LogWarning(component.Name() + ": a component without a registered type isn't copied");
    }

    void Follow(const ValueInfo& type, void* from, void* to) {
        if (type.Kind == ValueKind::Reference) {
            Entity* target = type.Target(from);
            if (!target) return;
            const auto copy = _copies.find(target);
            const bool isInTree = copy != _copies.end();
            type.Assign(to, isInTree ? copy->second : target);
        } else if (type.Kind == ValueKind::List || type.Kind == ValueKind::Optional) {
            for (std::size_t i = 0; i < std::min(type.Count(from), type.Count(to)); ++i)
                Follow(*type.Element, type.At(from, i), type.At(to, i));
        } else if (type.Kind == ValueKind::Record) {
            for (const FieldInfo& field : type.Record().Fields)
                Follow(*field.Value, static_cast<char*>(from) + field.Offset, static_cast<char*>(to) + field.Offset);
        }
    }

    // The fields of a component, and those of its copy.
    struct CopiedFields {
        const TypeInfo* Type;
        void *From, *To;
    };
    std::unordered_map<const Entity*, Entity*> _copies;  // by the original object or component
    std::vector<CopiedFields> _copiedFields;
};

}  // namespace

Object* Instantiate(std::string_view templateName, Object* parent) {
    const Json& file = ExpandedFile(templateName);
    return file.IsObject() ? Build(file, parent, std::string(templateName)) : nullptr;
}

Object* Build(const Json& json, Object* parent, const std::string& fileName) {
    const CreationBatch batch;  // no component gets its OnCreated before the whole tree stands
    Builder builder(fileName);
    Object& object = builder.Make(json, parent, nullptr);
    builder.ResolveAll();
    return &object;
}

Object* Clone(const Object& original, Object* parent) {
    const CreationBatch batch;
    Copier copier;
    Object& copy = copier.Copy(original, parent);
    copier.FollowReferences();
    return &copy;
}

bool TemplateExists(std::string_view templateName) {
    std::error_code ignored;
    return std::filesystem::exists(Files::Content() / (std::string(templateName) + ".json"), ignored);
}

void Register(const ComponentType& type) {
    Require(Types().try_emplace(type.Name, type).second, "two components have one name in templates");
}

const ComponentType* FindComponentType(std::string_view name) {
    const auto found = Types().find(name);
    return found == Types().end() ? nullptr : &found->second;
}

std::vector<std::string_view> ComponentNames() {
    std::vector<std::string_view> names;
    for (const auto& [name, type] : Types()) names.push_back(name);
    return names;
}

}  // namespace engine
