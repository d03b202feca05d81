#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// Work on JSON trees whose shape is only known at run time. A null value stands for a missing one.
struct JsonExtensions {
    enum class Formatting { Compact, Indented };

    static bool ContainsKey(const Json& json, std::string_view key) { return json.Has(key); }
    static std::vector<std::string> Keys(const Json& json);
    static std::vector<Json> Values(const Json& json);
    static void Clear(Json& json) { json = Json::Object(); }

    template <class T>
    static std::string GetJsonString(const T& value, Formatting formatting = Formatting::Compact) {
        return ToJson(value).Text(formatting == Formatting::Indented);
    }
    template <class T>
    static Json GetJson(const T& value) {
        return ToJson(value);
    }
    // An object; null, after a logged error, for any other text.
    static Json ParseJson(std::string_view text);
    template <class T>
    static T ParseJson(std::string_view text) {
        return FromJson<T>(ParseAny(text));
    }
    template <class T>
    static T Clone(const T& item) {
        return FromJson<T>(ToJson(item));
    }

    // Throws std::invalid_argument for a token that is neither an object nor null.
    template <class T>
    static T GetValue(const Json& token, std::string_view key, T defaultValue = {}) {
        T value = std::move(defaultValue);
        if (JObject(token).Has(key)) FromJson(token[key], value);
        return value;
    }
    // Every member of `other` is set in `root`.
    static void Insert(Json& root, const Json& other);
    // The token itself, when it is of that kind or null; anything else throws std::invalid_argument.
    static const Json& JObject(const Json& token);
    static const Json& JArray(const Json& token);

    // What turns `json` into `other`; null when they are equal.
    // An object lists what has changed by its name: [new], [old, new], or [old, 0, 0] when it is removed.
    // An array lists it by its new index, or by "_" and the old index when it is removed.
    // A long text is given as a patch.
    static Json Diff(const Json& json, const Json& other);
    static Json Patch(const Json& json, const Json& patch);
    // The same from an empty object on.
    static Json GetDiff(const Json& json) { return Diff(Json::Object(), json); }
    static Json GetPatch(const Json& patch) { return Patch(Json::Object(), patch); }

private:
    static Json ParseAny(std::string_view text);
};

// For a text field that holds a JSON object.
struct StringJObjectConverter {
    static Json WriteJson(const Json& value) { return value.Text(); }
    // Reads the text, or takes the object itself; an empty object for anything else.
    static Json ReadJson(const Json& token);
};

}  // namespace vexa
