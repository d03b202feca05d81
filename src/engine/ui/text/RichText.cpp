#include "engine/ui/text/RichText.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <iterator>

#include "engine/base/Palette.h"
#include "engine/base/Recycled.h"

namespace engine {

static constexpr std::string_view SpriteStandIn = "\xEF\xBF\xBC";  // the character for "an object stands here"

namespace {

std::optional<float> ReadNumber(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    float value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec != std::errc() || result.ptr != text.data() + text.size()) return std::nullopt;
    return value;
}

class TagReader {
public:
    TagReader(std::string_view text, float fontSize, bool bold, RichText& result)
        : _text(text), _fontSize(fontSize), _isBold(bold), _result(result) {
        _result.Plain.clear();
        _result.Spans.clear();
        _result.Align.clear();
    }

    void Read() {
        while (!_text.empty()) {
            const char next = _text.front();
            const std::size_t end = next == '<' ? _text.find('>') : std::string_view::npos;
            if (end != std::string_view::npos && ReadTag(_text.substr(1, end - 1))) {
                _text.remove_prefix(end + 1);
            } else if (_text.starts_with("&lt;")) {
                Take('<', 4);
            } else if (_text.starts_with("&amp;")) {
                Take('&', 5);
            } else {
                Take(next, 1);
            }
        }
        CloseSpan();
    }

private:
    enum class Kind { Size, Color, Bold };
    struct Tag {
        Kind What;
        float Size = 1;                        // of a Size: relative to the text's own
        std::optional<engine::Color> Shade{};  // of a Color
    };

    void Take(char letter, std::size_t length) {
        _result.Plain += letter;
        _text.remove_prefix(length);
    }

    void CloseSpan() {
        const std::size_t end = _result.Plain.size();
        if (end == _start) return;
        TextSpan span = CurrentStyle();
        span.Start = _start;
        span.End = end;
        _result.Spans.push_back(span);
        _start = end;
    }

    // The text's own style, changed by each open tag in turn.
    TextSpan CurrentStyle() const {
        TextSpan style{.Bold = _isBold};
        for (const Tag& tag : _open) {
            if (tag.What == Kind::Size) style.Size = tag.Size;
            if (tag.What == Kind::Color) style.Color = tag.Shade;
            if (tag.What == Kind::Bold) style.Bold = true;
        }
        return style;
    }

    void Open(const Tag& tag) {
        CloseSpan();
        _open.push_back(tag);
    }

    // Closes the tag of this kind that was opened last. Returns true even if none is open, so that "</b>" isn't shown.
    bool Close(Kind kind) {
        CloseSpan();
        const auto last = std::find_if(_open.rbegin(), _open.rend(), [=](const Tag& tag) { return tag.What == kind; });
        if (last != _open.rend()) _open.erase(std::prev(last.base()));
        return true;
    }

    // "24" is a size in units. "+4" or "-4" is the difference from the text's own size, in units. "80%" is a share of
    // the text's own size.
    bool OpenSize(std::string_view value) {
        const bool isDifference = value.starts_with('+') || value.starts_with('-');
        const bool isPercentage = value.ends_with('%');
        if (isPercentage) value.remove_suffix(1);
        const std::optional<float> number = ReadNumber(value);
        if (!number) return false;
        Tag tag{Kind::Size};
        if (isPercentage)
            tag.Size = *number / 100;
        else if (isDifference)
            tag.Size = 1 + *number / _fontSize;
        else
            tag.Size = *number / _fontSize;
        if (tag.Size <= 0.01f || tag.Size > 50) return false;
        Open(tag);
        return true;
    }

    bool OpenColor(std::string_view value) {
        const std::optional<Color> color = Palette::Find(value);
        if (!color) return false;
        Open({.What = Kind::Color, .Shade = color});
        return true;
    }

    bool AddSprite(std::string_view value) {
        const std::optional<float> number = ReadNumber(value);
        if (!number) return false;
        CloseSpan();
        _result.Plain += SpriteStandIn;
        CloseSpan();
        _result.Spans.back().Sprite = static_cast<int>(*number);
        return true;
    }

    // `tag` is what stands between < and >. Returns false when the game knows no such tag: then it is shown as text.
    bool ReadTag(std::string_view tag) {
        if (tag == "br") {
            _result.Plain += '\n';
            return true;
        }
        if (tag == "b") {
            Open({.What = Kind::Bold});
            return true;
        }
        if (tag == "/b") return Close(Kind::Bold);
        if (tag == "/size") return Close(Kind::Size);
        if (tag == "/color") return Close(Kind::Color);
        if (tag == "/align") return true;  // without effect: an alignment holds for the whole text
        if (tag.starts_with("align=")) {
            _result.Align = tag.substr(6);
            return true;
        }
        if (tag.starts_with("size=")) return OpenSize(tag.substr(5));
        if (tag.starts_with("color=")) return OpenColor(tag.substr(6));
        if (tag.starts_with("sprite=")) return AddSprite(tag.substr(7));
        return false;
    }

    std::string_view _text;
    float _fontSize;
    std::size_t _start = 0;                         // where the open span begins in Plain
    bool _isBold;                                   // whether text outside of tags is bold
    std::pmr::vector<Tag> _open{RecycledMemory()};  // the open tags, the oldest first
    RichText& _result;
};

}  // namespace

void ReadTags(std::string_view text, float fontSize, bool bold, RichText& result) {
    TagReader(text, fontSize, bold, result).Read();
    MarkTitles(fontSize, result);
}

// True for a plain letter such as "e", and for the first byte of a letter such as "é".
static bool BeginsLetter(unsigned char c) {
    constexpr unsigned char LowestOfAccented = 0xC3;  // "é" and its like begin with this byte or a higher one
    const bool beginsSign = c == 0xE2;                // a sign such as "€"
    const bool beginsSprite = c == static_cast<unsigned char>(SpriteStandIn.front());
    return std::isalpha(c) || (c >= LowestOfAccented && !beginsSign && !beginsSprite);
}

void MarkTitles(float fontSize, RichText& text) {
    constexpr float leastSize = 32;  // the smallest font size of a title, in units
    // Titles have a font of their own, in which figures aren't equally wide: a counter would tremble while it changes.
    // So a text without words, such as "x20", has no titles.
    // A word is found by two neighbouring bytes that each begin a letter. The first of these letters can't have an
    // accent, as it would then take two bytes.
    const bool hasWords =
        std::ranges::adjacent_find(text.Plain, [](char a, char b) {
            return BeginsLetter(static_cast<unsigned char>(a)) && BeginsLetter(static_cast<unsigned char>(b));
        }) != text.Plain.end();
    for (TextSpan& span : text.Spans) span.Title = hasWords && span.Bold && span.Size * fontSize >= leastSize;
}

}  // namespace engine
