#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

// A JSON tree. Objects keep the order of their members. Reading never throws: what is missing or of
// another kind reads as null, zero or empty.
class Json {
public:
    using List = std::vector<Json>;
    using Members = std::vector<std::pair<std::string, Json>>;

    int Line = 0;  // where the value stood in the text it was parsed from

    // The constructors stand in Json.cpp: nearly every file includes this header, and would compile them anew.
    Json();
    Json(std::nullptr_t);
    Json(bool value);
    Json(int value);
    Json(std::int64_t value);
    Json(double value);
    Json(const char* value);
    Json(std::string_view value);
    Json(std::string value);
    Json(const Json& other);
    Json(Json&& other) noexcept;
    Json& operator=(const Json& other);
    Json& operator=(Json&& other) noexcept;
    ~Json();
    static Json Array();
    static Json Array(List items);
    static Json Object();
    static Json Object(Members members);

    bool IsNull() const { return Holds<std::monostate>(); }
    bool IsBool() const { return Holds<bool>(); }
    bool IsInt() const { return Holds<std::int64_t>(); }
    bool IsNumber() const { return Holds<std::int64_t>() || Holds<double>(); }
    bool IsString() const { return Holds<std::string>(); }
    bool IsArray() const { return Holds<List>(); }
    bool IsObject() const { return Holds<Members>(); }

    bool AsBool(bool otherwise = false) const;
    std::int64_t AsInt(std::int64_t otherwise = 0) const;
    double AsNumber(double otherwise = 0) const;
    const std::string& AsString() const;  // empty for anything but text

    // The number of items or members; 0 for all other values.
    std::size_t Size() const;
    const List& Items() const;
    List& Items();  // makes this an array if it isn't one
    const Members& Fields() const;
    Members& Fields();  // makes this an object if it isn't one

    const Json& operator[](std::size_t index) const;
    const Json& operator[](std::string_view name) const;
    const Json& operator[](const char* name) const { return (*this)[std::string_view(name)]; }
    const Json& operator[](int index) const { return (*this)[static_cast<std::size_t>(index)]; }
    // The value at a path, as in "User.UserData.Avatar" or "Cars[2].Id".
    const Json& At(std::string_view path) const;
    bool Has(std::string_view name) const;
    // Adds the member or replaces its value. Returns a reference to the new value.
    Json& Set(std::string_view name, Json value);
    void Remove(std::string_view name);
    void Add(Json item);

    // Line numbers don't count.
    bool operator==(const Json& other) const;

    std::string Text(bool indented = false) const;

private:
    template <class T>
    bool Holds() const {
        return std::holds_alternative<T>(_value);
    }

    std::variant<std::monostate, bool, std::int64_t, double, std::string, List, Members> _value;
};

struct ParsedJson {
    Json Value;
    std::string Error;  // "line 12: expected ',' or '}'"; empty when the text was valid
    explicit operator bool() const { return Error.empty(); }
};
// Accepts `//` comments, for content files. Text that is nested too deeply gives an error, as it would fill the stack.
ParsedJson ParseJson(std::string_view text);

}  // namespace engine
