#include "protocol/relay/JsonDelta.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <stdexcept>

#include "engine/base/text/Utf8.h"
#include "protocol/relay/TextPatch.h"

namespace vexa {

using engine::Json;

static constexpr std::size_t LongestShortText = 50;   // characters
static constexpr std::size_t MostCompared = 1 << 20;  // pairs of items
// A change of a value is an array:
// - [new] adds the value.
// - [old, new] replaces it.
// - [old, 0, Removed] removes it.
// - [patch, 0, PatchedText] changes a long text.
// - ["", index, Moved] moves an item of an array to another index.
enum Change { Removed = 0, PatchedText = 2, Moved = 3 };
// The delta of an array is a JSON object, too. Its member "_t": "a" tells it from the delta of an object.
static constexpr const char *Kind = "_t", *OfArray = "a";

// The most items that both lists hold in the same order, as pairs of their indices.
static std::vector<std::pair<std::size_t, std::size_t>> CommonItems(const Json::List& a, const Json::List& b) {
    // lengths[i][j] is how many such items there are from a[i] and b[j] on.
    std::vector lengths(a.size() + 1, std::vector<int>(b.size() + 1));
    for (std::size_t i = a.size(); i-- > 0;)
        for (std::size_t j = b.size(); j-- > 0;)
            lengths[i][j] = a[i] == b[j] ? lengths[i + 1][j + 1] + 1 : std::max(lengths[i + 1][j], lengths[i][j + 1]);
    std::vector<std::pair<std::size_t, std::size_t>> common;
    for (std::size_t i = 0, j = 0; i < a.size() && j < b.size();) {
        if (a[i] == b[j])
            common.emplace_back(i++, j++);
        else if (lengths[i + 1][j] >= lengths[i][j + 1])
            ++i;
        else
            ++j;
    }
    return common;
}

static Json DiffArrays(const Json::List& from, const Json::List& to) {
    // The table of common items grows with both lengths: longer lists are sent whole.
    if (from.size() * to.size() > MostCompared) return Json::Array({Json::Array(from), Json::Array(to)});
    Json delta = Json::Object({{Kind, OfArray}});
    auto common = CommonItems(from, to);
    common.emplace_back(from.size(), to.size());  // the ends, so that the loop also reaches the last changes
    std::size_t i = 0, j = 0;
    for (const auto& [nextFrom, nextTo] : common) {
        for (; i < nextFrom; ++i) delta.Set("_" + std::to_string(i), Json::Array({from[i], 0, Removed}));
        for (; j < nextTo; ++j) delta.Set(std::to_string(j), Json::Array({to[j]}));
        ++i, ++j;
    }
    return delta;
}

static bool IsLong(const Json& text) { return engine::CountCharacters(text.AsString()) > LongestShortText; }

Json JsonDelta::Diff(const Json& from, const Json& to) {
    if (from == to) return {};
    if (from.IsArray() && to.IsArray()) return DiffArrays(from.Items(), to.Items());
    if (from.IsString() && to.IsString() && (IsLong(from) || IsLong(to)))
        return Json::Array({TextPatch::Make(from.AsString(), to.AsString()), 0, PatchedText});
    if (!from.IsObject() || !to.IsObject()) return Json::Array({from, to});
    Json delta = Json::Object();
    for (const auto& [name, value] : from.Fields()) {
        if (!to.Has(name))
            delta.Set(name, Json::Array({value, 0, Removed}));
        else if (Json change = Diff(value, to[name]); !change.IsNull())
            delta.Set(name, std::move(change));
    }
    for (const auto& [name, value] : to.Fields())
        if (!from.Has(name)) delta.Set(name, Json::Array({value}));
    // When the delta is empty, only the order of the members differs. That counts as no change.
    return delta.Size() == 0 ? Json() : delta;
}

static void Apply(Json& json, const Json& delta);

static void ApplyToItems(Json::List& items, const Json& delta) {
    std::vector<std::pair<std::size_t, Json>> inserted;
    std::vector<std::pair<std::size_t, const Json*>> changed;
    std::vector<std::size_t> removed;
    for (const auto& [name, change] : delta.Fields()) {
        if (name == Kind) continue;
        const bool hasGone = name[0] == '_';  // "_3": the old item 3 is gone
        const std::size_t index = std::strtoul(name.c_str() + (hasGone ? 1 : 0), nullptr, 10);
        if (hasGone) {
            if (index >= items.size()) throw std::invalid_argument("a patch for another array");
            removed.push_back(index);
            // Diff never makes a move, nor a change inside an item; the format has both.
            if (change[2].AsInt() == Moved) inserted.emplace_back(change[1].AsInt(), items[index]);
        } else if (change.IsArray() && change.Size() == 1) {
            inserted.emplace_back(index, change[0]);
        } else {
            changed.emplace_back(index, &change);
        }
    }
    std::ranges::sort(removed, std::greater());
    if (std::ranges::adjacent_find(removed) != removed.end()) throw std::invalid_argument("an item is removed twice");
    for (const std::size_t index : removed) items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
    std::ranges::sort(inserted, {}, [](const auto& entry) { return entry.first; });
    for (const auto& [index, item] : inserted)
        items.insert(items.begin() + static_cast<std::ptrdiff_t>(std::min(index, items.size())), item);
    for (const auto& [index, change] : changed)
        if (index < items.size()) Apply(items[index], *change);
}

static Json& Member(Json& object, const std::string& name) {
    for (auto& [key, value] : object.Fields())
        if (key == name) return value;
    return object.Set(name, {});
}

// Changes `json` in place. To return a changed copy would be slow: each level would copy all levels below it again.
static void Apply(Json& json, const Json& delta) {
    if (delta.IsNull()) return;
    if (delta.IsArray()) {
        const bool isTextPatch = delta.Size() == 3 && delta[2].AsInt() == PatchedText;
        if (isTextPatch)
            json = Json(TextPatch::Apply(json.AsString(), delta[0].AsString()));
        else
            json = delta[delta.Size() - 1];  // the new value, which is the last entry of [new] and of [old, new]
        return;
    }
    if (delta[Kind].AsString() == OfArray) return ApplyToItems(json.Items(), delta);
    if (!json.IsObject()) json = Json::Object();
    for (const auto& [name, change] : delta.Fields()) {
        if (change.IsArray() && change.Size() == 3 && change[2].AsInt() == Removed)
            json.Remove(name);
        else
            Apply(Member(json, name), change);
    }
}

Json JsonDelta::Patch(const Json& tree, const Json& delta) {
    Json patched = tree;
    Apply(patched, delta);
    return patched;
}

}  // namespace vexa
