/*
 * Checks the JSON of one template without building any objects, and gathers the problems as text.
 * CheckObject walks down through children and overrides, and hands each component to two checks:
 * CheckFields follows the registered field types, while CheckCalls walks the bare JSON. Included
 * files are only looked for, not opened, so what they contain isn't checked along with the file
 * that names them. Components must be registered before a check, or they are reported as unknown.
 */
#include "engine/scene/TemplateCheck.h"

#include <algorithm>
#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/text/Nearest.h"
#include "engine/scene/Template.h"

namespace engine {

using Names = std::vector<std::string_view>;

// The names of all files that may be templates. They are written as templates name each other: "widgets/button".
static const Names& TemplateFiles() {
    // The folder is walked once and the result kept, so files added later in the run don't turn up
    // among the hints.
    static const std::vector<std::string> files = [] {
        std::vector<std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::Content()))
            if (entry.path().extension() == ".json")
                found.push_back(entry.path().lexically_relative(Files::Content()).replace_extension().string());
        return found;
    }();
    // These are views into the strings of `files`, which therefore has to be static too and must
    // not change afterwards.
    static const Names names(files.begin(), files.end());
    return names;
}

namespace {

class Checker {
public:
    explicit Checker(std::string_view file) : _file(file) {}

    void CheckObject(const Json& object, const std::string& path) {
        // A key that Template.cpp learns to read in an object has to be added here as well, or
        // each use of it is reported.
        static const Names keys{"name",     "include", "active",     "tag",      "layer",   "position",
                                "rotation", "scale",   "components", "children", "override"};
        for (const auto& [key, value] : object.Fields())
            if (std::ranges::find(keys, key) == keys.end())
                Report(value, path, "no object has a \"" + key + "\"", key, keys);
        const Json& include = object["include"];
        if (!include.AsString().empty()) CheckFile("include", include, path);
        for (const auto& [name, fields] : object["components"].Fields()) CheckComponent(name, fields, path);
        for (const Json& child : object["children"].Items()) CheckObject(child, Below(path, child["name"].AsString()));
        // An override has the form of an object, so it passes the same checks. Its place only
        // extends the path for messages: "Frame/Title" below "Popup" becomes "Popup/Frame/Title".
        for (const auto& [place, change] : object["override"].Fields()) CheckObject(change, Below(path, place));
    }

    Problems Found;

private:
    static std::string Below(const std::string& path, const std::string& name) {
        return path.empty() ? name : path + "/" + name;
    }

    void CheckComponent(const std::string& name, const Json& fields, const std::string& path) {
        const ComponentType* type = FindComponentType(name);
        // Without a type there are no fields to compare with, so nothing below an unknown
        // component is checked.
        if (!type) return Report(fields, path, "no component is called \"" + name + "\"", name, ComponentNames());
        CheckFields(type->Fields(), name, fields, path);
        for (const auto& [key, value] : fields.Fields()) CheckCalls(key, value, path);
    }

    void CheckFields(const TypeInfo& type, const std::string& owner, const Json& fields, const std::string& path) {
        for (const auto& [key, value] : fields.Fields()) {
            if (const FieldInfo* field = type.Find(key)) {
                CheckValue(*field->Value, owner + "." + key, value, path);
            } else if (key != "enabled") {  // every component has this, though no type lists it
                Names known{"enabled"};
                for (const FieldInfo& each : type.Fields) known.push_back(each.Name);
                Report(value, path, owner + " has no \"" + key + "\"", key, known);
            }
        }
    }

    // `owner` grows with each record: a field "Size" in the record "Text.Style" is named
    // "Text.Style.Size". Items of a list and the content of an optional keep the owner they came
    // with. Kinds not named here, such as references, pass unchecked.
    void CheckValue(const ValueInfo& type, const std::string& owner, const Json& value, const std::string& path) {
        if (type.Kind == ValueKind::Record) CheckFields(type.Record(), owner, value, path);
        if (type.Kind == ValueKind::Optional) CheckValue(*type.Element, owner, value, path);
        if (type.Kind == ValueKind::String) CheckName(owner, value, path);
        if (type.Kind == ValueKind::List)
            for (const Json& item : value.Items()) CheckValue(*type.Element, owner, item, path);
    }

    // A text that begins with one of these folders names a template that the component makes by itself.
    void CheckName(const std::string& owner, const Json& value, const std::string& path) {
        // The slash belongs to the match: "popups/frame" is looked up as a file, but a plain text
        // "popups" isn't.
        static const Names folders{"widgets/", "popups/", "items/", "vehicles/", "effects/"};
        if (std::ranges::any_of(folders, [&](auto folder) { return value.AsString().starts_with(folder); }))
            CheckFile(owner, value, path);
    }

    void CheckFile(const std::string& owner, const Json& value, const std::string& path) {
        const std::string& name = value.AsString();
        // TemplateFiles is called only when a file is missing, so a template without such a
        // mistake doesn't cost a walk through content/.
        if (!TemplateExists(name))
            Report(value, path, owner + ": there is no content/" + name + ".json", name, TemplateFiles());
    }

    // Looks for calls in a field and in everything below it. The items of a list bear the list's `key`.
    void CheckCalls(const std::string& key, const Json& value, const std::string& path) {
        // The names are fetched at the first check and kept.
        static const Names calls = CallNames();
        const std::string& call = value.AsString();
        const bool isCall = value.IsString() && (key == "Call" || key == "Calls");
        if (isCall && std::ranges::find(calls, call) == calls.end())
            Report(value, path, "no RegisterCall names \"" + call + "\"", call, calls);
        // With "Calls": ["A", "B"] the list itself is no string, but both items come back here
        // under the key "Calls" and are checked. Members of an object bring their own key instead.
        for (const Json& item : value.Items()) CheckCalls(key, item, path);
        for (const auto& [name, member] : value.Fields()) CheckCalls(name, member, path);
    }

    void Report(const Json& at, const std::string& path, const std::string& text, std::string_view name,
                const Names& known) {
        // A message reads like "popups/notification.json:12: Popup/Title: ...", with the hint
        // drawn from `known` at its end.
        Found.push_back(_file + ".json:" + std::to_string(at.Line) + ": " + path + ": " + text +
                        NearestHint(name, known));
    }

    std::string _file;
};

}  // namespace

Problems CheckTemplate(const Json& json, std::string_view file) {
    Checker checker(file);
    checker.CheckObject(json, json["name"].AsString());
    // Found is a member, so without the move it would be copied.
    return std::move(checker.Found);
}

}  // namespace engine
