/*
 * Reads, checks, merges and compares JSON trees. Texts are parsed in ParseAny, which logs an
 * error; ParseJson adds the demand for an object, and StringJObjectConverter turns the null of a
 * failed reading into an empty object. Comparing and patching are left to JsonDelta.
 */
#include "spare/backend/JsonExtensions.h"

#include <stdexcept>

#include "protocol/relay/JsonDelta.h"

namespace vexa {

std::vector<std::string> JsonExtensions::Keys(const Json& json) {
    std::vector<std::string> keys;
    for (const auto& [name, value] : json.Fields()) keys.push_back(name);
    return keys;
}

// Walks the members in the same way as Keys, so for an unchanged object the two lists match index
// by index.
std::vector<Json> JsonExtensions::Values(const Json& json) {
    std::vector<Json> values;
    for (const auto& [name, value] : json.Fields()) values.push_back(value);
    return values;
}

Json JsonExtensions::ParseAny(std::string_view text) {
    ParsedJson parsed = engine::ParseJson(text);
    if (!parsed) LogError("JSON: " + parsed.Error);
    return std::move(parsed.Value);
}

Json JsonExtensions::ParseJson(std::string_view text) {
    Json parsed = ParseAny(text);
    // Null passes without a second message, because ParseAny has already logged a text it couldn't
    // read. "[1]" is valid JSON but no object, so it is logged here.
    if (parsed.IsObject() || parsed.IsNull()) return parsed;
    LogError("JSON: an object was expected");
    return {};
}

void JsonExtensions::Insert(Json& root, const Json& other) {
    // Goes through the top level only: a nested object is set as a whole, not merged.
    for (const auto& [name, value] : other.Fields()) root.Set(name, value);
}

// Returns the argument itself, not a copy, so the token must outlive the use of the result.
const Json& JsonExtensions::JObject(const Json& token) {
    if (!token.IsObject() && !token.IsNull()) throw std::invalid_argument("a JSON object was expected");
    return token;
}
const Json& JsonExtensions::JArray(const Json& token) {
    if (!token.IsArray() && !token.IsNull()) throw std::invalid_argument("a JSON array was expected");
    return token;
}

Json JsonExtensions::Diff(const Json& json, const Json& other) { return JsonDelta::Diff(json, other); }
Json JsonExtensions::Patch(const Json& json, const Json& patch) { return JsonDelta::Patch(json, patch); }

Json StringJObjectConverter::ReadJson(const Json& token) {
    if (token.IsObject()) return token;
    const Json json = token.IsString() ? JsonExtensions::ParseJson(token.AsString()) : Json();
    return json.IsNull() ? Json::Object() : json;
}

}  // namespace vexa
