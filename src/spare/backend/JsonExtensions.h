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
    // Reads a JSON object. If the text is anything else, logs an error and returns null.
    static Json ParseJson(std::string_view text);
    // Reads a value of any type. If the text isn't JSON, logs an error and returns T's default value.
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
    // JObject returns the token if it is an object, and JArray returns it if it is an array. Both also return a null
    // token, and throw std::invalid_argument for anything else.
    static const Json& JObject(const Json& token);
    static const Json& JArray(const Json& token);

    // The changes that turn `json` into `other`; null when they are equal.
    // - Of an object, they list the changed members by name: [new] for an added one, [old, new] for a changed one, and
    //   [old, 0, 0] for a removed one.
    // - Of an array, they list the items that were added or removed: "3" stands for an added item, whose index is 3 in
    //   `other`. "_3" stands for a removed item, whose index was 3 in `json`. A changed item was removed and added.
    // - Of a text with more than 50 characters, they tell only which parts of the text differ.
    static Json Diff(const Json& json, const Json& other);
    static Json Patch(const Json& json, const Json& patch);
    // GetDiff and GetPatch do what Diff and Patch do, with an empty object as the first argument.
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
