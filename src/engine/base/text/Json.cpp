/*
 * Stores, edits, writes and parses JSON trees. For parsing, Value looks at the next character and
 * hands over to ObjectValue, ArrayValue, String or Number, and the first two call Value again for
 * their children. A failure keeps its message in _error and moves the position to the end of the
 * text, so that every level returns without exceptions and Parse drops the half-built tree. Write
 * takes the opposite way and recurses through the const accessors. Those never change a value,
 * whereas the non-const Items and Fields may replace its content.
 */
#include "engine/base/text/ForeignJson.h"

#include <charconv>
#include <cmath>
#include <cstdio>

namespace engine {

// Lets the lookups return a reference when nothing is found. As it is null itself, a chain of
// lookups can go on through it and ends in null.
static const Json nothing;
static constexpr int DeepestNesting = 200;  // a stranger's text must not fill the stack

Json::Json() = default;
Json::Json(std::nullptr_t) {}
Json::Json(bool value) : _value(value) {}
Json::Json(int value) : _value(std::int64_t{value}) {}
Json::Json(std::int64_t value) : _value(value) {}
Json::Json(double value) : _value(value) {}
// Without this constructor a string literal would choose the bool one, as a pointer converts to
// bool before it converts to a class. The pointer must not be null.
Json::Json(const char* value) : _value(std::string(value)) {}
Json::Json(std::string_view value) : _value(std::string(value)) {}
Json::Json(std::string value) : _value(std::move(value)) {}
Json::Json(const Json& other) = default;
Json::Json(Json&& other) noexcept = default;
Json& Json::operator=(const Json& other) = default;
Json& Json::operator=(Json&& other) noexcept = default;
Json::~Json() = default;

// Integers and doubles are different alternatives of the variant, so Json(1) and Json(1.0) are not
// equal. The order of members counts as well.
bool Json::operator==(const Json& other) const { return _value == other._value; }

void Json::Add(Json item) { Items().push_back(std::move(item)); }

Json Json::Array() { return Array(List()); }
Json Json::Object() { return Object(Members()); }

// Line stays 0 here. The parser sets it afterwards in Value.
Json Json::Array(List items) {
    Json json;
    json._value = std::move(items);
    return json;
}

Json Json::Object(Members members) {
    Json json;
    json._value = std::move(members);
    return json;
}

bool Json::AsBool(bool otherwise) const {
    const bool* value = std::get_if<bool>(&_value);
    return value ? *value : otherwise;
}

std::int64_t Json::AsInt(std::int64_t otherwise) const {
    if (const auto* value = std::get_if<std::int64_t>(&_value)) return *value;
    const auto* value = std::get_if<double>(&_value);
    // The fraction is cut off, so 2.9 gives 2 and -2.9 gives -2. The bound lies below the largest
    // int64, about 9.22e18, because casting a double outside the range is undefined. NaN fails the
    // comparison and gives `otherwise` too.
    return value && std::abs(*value) < 9e18 ? static_cast<std::int64_t>(*value) : otherwise;
}

double Json::AsNumber(double otherwise) const {
    if (const auto* value = std::get_if<std::int64_t>(&_value)) return static_cast<double>(*value);
    const auto* value = std::get_if<double>(&_value);
    return value ? *value : otherwise;
}

const std::string& Json::AsString() const {
    static const std::string empty;
    const auto* value = std::get_if<std::string>(&_value);
    return value ? *value : empty;
}

std::size_t Json::Size() const { return IsArray() ? Items().size() : IsObject() ? Fields().size() : 0; }

const Json::List& Json::Items() const {
    static const List empty;
    const auto* value = std::get_if<List>(&_value);
    return value ? *value : empty;
}

// Drops the old content of a value that isn't an array. A non-const Json picks this overload even
// when the caller only wants to read.
Json::List& Json::Items() {
    if (!IsArray()) _value = List();
    return std::get<List>(_value);
}

const Json::Members& Json::Fields() const {
    static const Members empty;
    const auto* value = std::get_if<Members>(&_value);
    return value ? *value : empty;
}

Json::Members& Json::Fields() {
    if (!IsObject()) _value = Members();
    return std::get<Members>(_value);
}

const Json& Json::operator[](std::size_t index) const {
    const List& items = Items();
    return index < items.size() ? items[index] : nothing;
}

// The parser keeps members with the same name, and the first of them is found here.
const Json& Json::operator[](std::string_view name) const {
    for (const auto& [key, value] : Fields())
        if (key == name) return value;
    return nothing;
}

// Each round takes one step off the front of the path. "Cars[2].Id" goes to the member "Cars",
// then to item 2, then over the dot to "Id". A name that contains a dot or '[' can't be reached
// this way.
const Json& Json::At(std::string_view path) const {
    const Json* at = this;
    while (!path.empty()) {
        if (path.front() == '[') {
            std::size_t index = 0;
            const auto [end, error] = std::from_chars(path.data() + 1, path.data() + path.size(), index);
            // The digits must be followed at once by ']', so "[2", "[x]" and "[-1]" all give null.
            // The end is tested before *end is read.
            if (error != std::errc() || end == path.data() + path.size() || *end != ']') return nothing;
            at = &(*at)[index];
            path.remove_prefix(static_cast<std::size_t>(end - path.data()) + 1);
        } else {
            const std::size_t end = std::min(path.find_first_of(".["), path.size());
            at = &(*at)[path.substr(0, end)];
            path.remove_prefix(end);
        }
        if (!path.empty() && path.front() == '.') path.remove_prefix(1);
    }
    return *at;
}

bool Json::Has(std::string_view name) const {
    for (const auto& member : Fields())
        if (member.first == name) return true;
    return false;
}

// Changes only the first member of that name. The returned reference is good until members are
// added or removed, since they stand in a vector that can move them.
Json& Json::Set(std::string_view name, Json value) {
    Members& members = Fields();
    for (auto& [key, old] : members)
        if (key == name) return old = std::move(value);
    return members.emplace_back(std::string(name), std::move(value)).second;
}

// Takes out every member of that name, not just the first.
void Json::Remove(std::string_view name) {
    std::erase_if(Fields(), [&](const auto& member) { return member.first == name; });
}

namespace {

// Copies the stretches between escapes in one go. For a"b the quote at index 1 first appends the
// "a", then sets `written` to 2 and appends the escape, and the last append brings the "b".
void WriteString(std::string& out, std::string_view text) {
    out += '"';
    std::size_t written = 0;  // how many characters of the text are in `out` already
    for (std::size_t at = 0; at < text.size(); ++at) {
        const char c = text[at];
        // Where char is signed, the bytes of UTF-8 characters are negative. Without the cast they
        // would count as below 0x20 and be escaped.
        const bool needsEscape = c == '"' || c == '\\' || static_cast<unsigned char>(c) < 0x20;
        if (!needsEscape) continue;
        out.append(text, written, at - written);
        written = at + 1;
        switch (c) {
            case '"':
                out += "\\\"";
                break;
            case '\\':
                out += "\\\\";
                break;
            case '\n':
                out += "\\n";
                break;
            case '\r':
                out += "\\r";
                break;
            case '\t':
                out += "\\t";
                break;
            default:
                char code[8];
                std::snprintf(code, sizeof code, "\\u%04x", c);
                out += code;
        }
    }
    out.append(text, written);
    out += '"';
}

void WriteNumber(std::string& out, double value) {
    if (!std::isfinite(value)) {
        out += "null";
        return;
    }
    char text[32];
    // A value that came from a float is written as short as the float allows.
    const float narrow = static_cast<float>(value);
    // The float 0.1f is 0.10000000149011612 as a double, but is written as "0.1", which still
    // reads back to the same float. A value that changes on its way through float is written with
    // all the digits that a double needs.
    const auto result = static_cast<double>(narrow) == value ? std::to_chars(text, text + sizeof text, narrow)
                                                             : std::to_chars(text, text + sizeof text, value);
    out.append(text, result.ptr);
    // A number without a point would be read back as an integer.
    if (std::string_view(text, result.ptr).find_first_of(".e") == std::string_view::npos) out += ".0";
}

void Write(std::string& out, const Json& json, bool indented, int depth) {
    const auto startLine = [&](int level) {
        if (!indented) return;
        out += '\n';
        out.append(static_cast<std::size_t>(level) * 4, ' ');
    };
    if (json.IsNull()) {
        out += "null";
    } else if (json.IsBool()) {
        out += json.AsBool() ? "true" : "false";
    } else if (json.IsInt()) {
        // Integers are handled before IsNumber, which is true for them too. Written as doubles,
        // large ones would lose digits and all would come back as doubles.
        out += std::to_string(json.AsInt());
    } else if (json.IsNumber()) {
        WriteNumber(out, json.AsNumber());
    } else if (json.IsString()) {
        WriteString(out, json.AsString());
    } else if (json.IsArray()) {
        out += '[';
        // In an indented text, items that are arrays or objects begin on lines of their own, and plain ones stand side
        // by side. The first item decides for all.
        const bool hasLines = json[0].IsArray() || json[0].IsObject();
        // For an empty array json[0] is null, so hasLines is false and the result is "[]" even in
        // an indented text.
        for (std::size_t i = 0; i < json.Size(); ++i) {
            if (i > 0) out += indented && !hasLines ? ", " : ",";
            if (hasLines) startLine(depth + 1);
            Write(out, json[i], indented, depth + 1);
        }
        if (hasLines) startLine(depth);
        out += ']';
    } else {
        out += '{';
        bool first = true;
        for (const auto& [key, value] : json.Fields()) {
            if (!first) out += ',';
            first = false;
            startLine(depth + 1);
            WriteString(out, key);
            out += indented ? ": " : ":";
            Write(out, value, indented, depth + 1);
        }
        if (!first) startLine(depth);
        out += '}';
    }
}

// Reads one text once: the position, line and error are not reset. The text is only viewed, so it
// must outlive the parser. ObjectValue, ArrayValue and String start on their opening character
// and, on success, stop right after the closing one.
class Parser {
public:
    explicit Parser(std::string_view text, std::size_t mostValues = std::string_view::npos)
        : _text(text), _valuesLeft(mostValues) {
        if (_text.starts_with("\xEF\xBB\xBF")) _text.remove_prefix(3);  // a mark that some editors put first
    }

    ParsedJson Parse() {
        ParsedJson result;
        result.Value = Value(0);
        SkipSpace();
        if (_error.empty() && _at < _text.size()) Fail("unexpected text after the value");
        if (!_error.empty()) result.Value = Json();
        result.Error = _error;
        return result;
    }

private:
    // Only the first reason is kept, because the callers often fail again while they return. At
    // the end of the text Peek gives '\0', so Take finds no more commas.
    void Fail(std::string_view reason) {
        if (_error.empty()) _error = "line " + std::to_string(_line) + ": " + std::string(reason);
        _at = _text.size();  // ends all loops
    }

    // A real zero byte looks the same as the end, which is why Value compares _at with the size.
    char Peek() const { return _at < _text.size() ? _text[_at] : '\0'; }

    // A comment is skipped up to the character before its line break. The loop then steps onto the
    // break itself, and the next round counts the line.
    void SkipSpace() {
        for (; _at < _text.size(); ++_at) {
            const char c = _text[_at];
            if (c == '\n') {
                ++_line;
            } else if (c == '/' && _text.substr(_at).starts_with("//")) {
                while (_at + 1 < _text.size() && _text[_at + 1] != '\n') ++_at;
            } else if (c != ' ' && c != '\t' && c != '\r') {
                return;
            }
        }
    }

    bool Take(char c) {
        SkipSpace();
        if (Peek() != c) return false;
        ++_at;
        return true;
    }

    Json Value(int depth) {
        SkipSpace();
        // The outermost value has depth 0, so 200 brackets around a number are read and 201 are
        // refused.
        if (depth > DeepestNesting) {
            Fail("nested too deeply");
            return {};
        }
        // Arrays and objects count as values themselves, names don't. With a limit of 3, "[1,2]"
        // just fits; with 2 it fails at the second number.
        if (_valuesLeft-- == 0) {
            Fail("too many values");
            return {};
        }
        const int line = _line;
        Json value;
        const char c = Peek();
        if (_at >= _text.size())
            Fail("the text ends in the middle of a value");
        else if (c == '{')
            value = ObjectValue(depth);
        else if (c == '[')
            value = ArrayValue(depth);
        else if (c == '"')
            value = Json(String());
        else if (c == '-' || (c >= '0' && c <= '9'))
            value = Number();
        else if (Word("true"))
            value = Json(true);
        else if (Word("false"))
            value = Json(false);
        else if (!Word("null"))
            Fail("expected a value");
        // Set last, because assigning the result above also overwrote Line. The number was taken
        // before reading, as a value can span many lines.
        value.Line = line;
        return value;
    }

    // True when the text goes on with this word. Then the word is skipped.
    bool Word(std::string_view word) {
        // Compares only the beginning, so "truex" passes here. The "x" is refused afterwards,
        // where a separator or the end must follow.
        if (!_text.substr(_at).starts_with(word)) return false;
        _at += word.size();
        return true;
    }

    Json ObjectValue(int depth) {
        Json::Members members;
        ++_at;
        if (Take('}')) return Json::Object();
        // A comma must be followed by another name, so {"a":1,} is an error.
        do {
            SkipSpace();
            if (Peek() != '"') {
                Fail("expected a name in quotes");
                return {};
            }
            std::string name = String();
            if (!Take(':')) {
                Fail("expected ':' after \"" + name + "\"");
                return {};
            }
            members.emplace_back(std::move(name), Value(depth + 1));
        } while (Take(','));
        if (!Take('}')) Fail("expected ',' or '}'");
        return Json::Object(std::move(members));
    }

    Json ArrayValue(int depth) {
        Json::List items;
        ++_at;
        if (Take(']')) return Json::Array();
        do items.push_back(Value(depth + 1));
        while (Take(','));
        if (!Take(']')) Fail("expected ',' or ']'");
        return Json::Array(std::move(items));
    }

    Json Number() {
        // from_chars would also take "-inf" and "-nan".
        const std::size_t digit = _at + (_text[_at] == '-');
        if (digit >= _text.size() || _text[digit] < '0' || _text[digit] > '9') {
            Fail("expected a number");
            return {};
        }
        const char* const begin = _text.data() + _at;
        const char* const end = _text.data() + _text.size();
        std::int64_t whole = 0;
        const auto asInt = std::from_chars(begin, end, whole);
        double number = 0;
        const auto asDouble = std::from_chars(begin, end, number);
        // This also catches numbers too large for a double, such as 1e999.
        if (asDouble.ec != std::errc()) {
            Fail("the number is out of range");
            return {};
        }
        _at += static_cast<std::size_t>(asDouble.ptr - begin);
        // It is an integer only if both readings stop at the same place. In "12" both take two
        // characters; in "1.5" the integer stops after one, so the double is used. A whole number
        // too large for int64 becomes a double as well.
        if (asInt.ec == std::errc() && asInt.ptr == asDouble.ptr) return Json(whole);
        return Json(number);
    }

    unsigned Hex4() {
        const std::string_view digits = _text.substr(_at, 4);
        const char* const end = digits.data() + digits.size();
        unsigned code = 0;
        // The reading must reach the end: "00g1" stops at the "g". With no characters left it
        // would pass, hence the test of the size below.
        const bool areDigits = std::from_chars(digits.data(), end, code, 16).ptr == end;
        if (digits.size() < 4 || !areDigits) {
            Fail("expected four hexadecimal digits after \\u");
            return 0;
        }
        _at += 4;
        return code;
    }

    // Puts the high bits into the first byte and six bits into each further one. 0xE9 becomes C3
    // A9, and 0x20AC becomes E2 82 AC. Escape has replaced lone halves before this is called.
    static void AppendUtf8(std::string& out, unsigned code) {
        if (code < 0x80) {
            out += static_cast<char>(code);
        } else if (code < 0x800) {
            out += static_cast<char>(0xC0 | code >> 6);
            out += static_cast<char>(0x80 | (code & 0x3F));
        } else if (code < 0x10000) {
            out += static_cast<char>(0xE0 | code >> 12);
            out += static_cast<char>(0x80 | (code >> 6 & 0x3F));
            out += static_cast<char>(0x80 | (code & 0x3F));
        } else {
            out += static_cast<char>(0xF0 | code >> 18);
            out += static_cast<char>(0x80 | (code >> 12 & 0x3F));
            out += static_cast<char>(0x80 | (code >> 6 & 0x3F));
            out += static_cast<char>(0x80 | (code & 0x3F));
        }
    }

    void Escape(std::string& out) {
        const char c = Peek();
        ++_at;
        switch (c) {
            case 'n':
                out += '\n';
                return;
            case 't':
                out += '\t';
                return;
            case 'r':
                out += '\r';
                return;
            case 'b':
                out += '\b';
                return;
            case 'f':
                out += '\f';
                return;
            case '"':
            case '\\':
            case '/':
                out += c;
                return;
            case 'u':
                break;
            default:
                Fail("unknown escape in a text");
                return;
        }
        // A character beyond 0xFFFF is written as two halves. A half by itself becomes the sign for a lost character.
        unsigned code = Hex4();
        if (code >= 0xD800 && code < 0xDC00 && _text.substr(_at).starts_with("\\u")) {
            const std::size_t nextEscape = _at;
            _at += 2;
            const unsigned low = Hex4();
            const bool isPair = low >= 0xDC00 && low < 0xE000;
            if (!isPair) _at = nextEscape;  // it is a character of its own
            // Each half carries ten bits. D83D and DE00 give 0x10000 + (0x3D << 10) + 0x200 =
            // 0x1F600. If the second isn't a low half, only the first is replaced, and String
            // reads the other escape in its next round.
            code = isPair ? 0x10000 + ((code - 0xD800) << 10) + (low - 0xDC00) : 0xFFFD;
        } else if (code >= 0xD800 && code < 0xE000) {
            code = 0xFFFD;
        }
        AppendUtf8(out, code);
    }

    std::string String() {
        std::string out;
        ++_at;
        while (true) {
            // Plain stretches are copied whole up to the next quote, backslash or line break. A
            // raw line break is an error, so a forgotten quote is reported on its own line and
            // _line needs no counting here.
            const std::size_t end = _text.find_first_of("\"\\\n", _at);
            if (end == std::string_view::npos || _text[end] == '\n') {
                Fail("a text isn't closed");
                return out;
            }
            out.append(_text.substr(_at, end - _at));
            _at = end + 1;
            if (_text[end] == '"') return out;
            Escape(out);
        }
    }

    std::string_view _text;
    std::size_t _valuesLeft;
    std::size_t _at = 0;
    int _line = 1;
    std::string _error;
};

}  // namespace

std::string Json::Text(bool indented) const {
    std::string out;
    Write(out, *this, indented, 0);
    return out;
}

// The result holds copies of all texts, so the input may go away afterwards.
ParsedJson ParseJson(std::string_view text) { return Parser(text).Parse(); }
ParsedJson ParseForeignJson(std::string_view text, std::size_t mostValues) { return Parser(text, mostValues).Parse(); }

}  // namespace engine
